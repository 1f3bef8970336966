import type { Href } from 'expo-router';
import { inCache, readBase64, writeBase64 } from '@/lib/device/files';
import { choosePhoto, takePhoto } from '@/lib/device/photos';
import { pickFile } from '@/lib/device/pickFile';
import { NO_PHOTO, readPaper, type Read, type Unread } from '@/lib/link/readPaper';

/** What the farmer has in hand. A PDF is read and not kept. */
export type Paper = { imageBase64: string; mediaType: 'image/jpeg' | 'application/pdf'; photo?: string };
export type Source = 'camera' | 'library' | 'pdf';

/** Takes a photo or picks a file; null when the farmer thinks better of it, and in `error` why there is none. */
export async function getPaper(source: Source): Promise<Paper | { error: string } | null> {
  if (source === 'pdf') {
    const file = await pickFile(['application/pdf']);
    if (!file) return null;
    const imageBase64 = await readBase64(file.address).catch(() => '');
    return imageBase64 ? { imageBase64, mediaType: 'application/pdf' } : { error: TOO_BIG.pdf };
  }
  const photo = await (source === 'camera' ? takePhoto : choosePhoto)(0.4);
  if (typeof photo === 'string') return photo === 'cancelled' ? null : { error: NO_PHOTO[photo]! };
  const address = inCache(`paper-${Date.now()}.jpg`); // for the form that opens next
  await writeBase64(address, photo.base64);
  return { imageBase64: photo.base64, mediaType: 'image/jpeg', photo: address };
}

const TOO_BIG = { photo: "That photo's too big to send.", pdf: "That file's too big to send." };

export const readAny = ({ imageBase64, mediaType }: Paper, signal: AbortSignal) =>
  readPaper('auto', { imageBase64, mediaType }, { seconds: 60, signal });

/** Why a paper wasn't read, as far as it is known. */
export function whyUnread({ why, said }: Unread, { photo }: Paper) {
  if (why === 'too big') return photo ? TOO_BIG.photo : TOO_BIG.pdf;
  if (why === 'late') return 'That took too long.';
  return why === 'no signal' ? 'No signal.' : (said ?? '').slice(0, 100);
}

/** The form that a paper belongs in, filled with what was read off it; null for a paper that isn't about money. */
export function formFor(
  { kind, receipt, bill, moneyIn }: NonNullable<Read<'auto'>['reply']>,
  photo?: string,
): Href | null {
  if (kind === 'other') return null;
  const prefill = JSON.stringify(receipt ?? bill ?? moneyIn ?? {});
  if (kind === 'money_in') return { pathname: '/new/money-in', params: { prefill } };
  const params = { ...(photo && { photo }), prefill };
  if (kind === 'receipt') return { pathname: '/new/receipt', params };
  return { pathname: '/new/bill', params: { ...params, statement: kind === 'statement' ? '1' : '' } };
}

/** How far a reading seems to have come after so many seconds, in per cent: nobody knows, and it never quite gets there. */
export const seemsRead = (seconds: number) => Math.max(3, Math.min(92, Math.round(92 * (1 - Math.exp(-seconds / 9)))));
