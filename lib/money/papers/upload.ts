import { asTyped } from '@/lib/base/json';
import { inCache, readBase64, writeBase64 } from '@/lib/device/files';
import { choosePhoto, takePhoto } from '@/lib/device/photos';
import { pickFile } from '@/lib/device/pickFile';
import { NO_PHOTO, readPaper, type Read, type Unread } from '@/lib/link/papers/readPaper';
import { readPending } from './pendingPhoto';

/** What the farmer has in hand. A PDF is read and not kept. */
type Paper = { imageBase64: string; mediaType: 'image/jpeg' | 'application/pdf'; photo?: string };
export type Source = 'camera' | 'library' | 'pending' | 'pdf';

const TAKE = { camera: takePhoto, library: choosePhoto, pending: readPending };

/** Takes a photo or picks a file; null when the farmer thinks better of it, and in `error` why there is no photo. */
export async function getPaper(source: Source): Promise<Paper | { error: string } | null> {
  if (source === 'pdf') {
    const file = await pickFile(['application/pdf']);
    if (!file) return null;
    return { imageBase64: await readBase64(file.address).catch(() => ''), mediaType: 'application/pdf' };
  }
  const taken = await TAKE[source](0.4);
  if (typeof taken === 'string') return NO_PHOTO[taken];
  const { base64, address } = taken;
  const copy = inCache(`paper-${Date.now()}.jpg`); // for the form that opens next
  const photo = await writeBase64(copy, base64).then(
    () => copy,
    () => address, // the phone is full: the form will say so
  );
  return { imageBase64: base64, mediaType: 'image/jpeg', photo };
}

/** A PDF that the phone couldn't read counts as too big. */
export const readAny = async ({ imageBase64, mediaType }: Paper, signal: AbortSignal): Promise<Read<'auto'>> =>
  imageBase64 ? readPaper('auto', { imageBase64, mediaType }, { seconds: 60, signal }) : { unread: { why: 'too big' } };

/** Why a paper wasn't read, as far as it is known. */
export function whyUnread({ why, said }: Unread, { mediaType }: Paper) {
  if (why === 'too big') return `That ${mediaType === 'image/jpeg' ? 'photo' : 'file'}'s too big to send.`;
  if (why === 'late') return 'That took too long.';
  return why === 'no signal' ? 'No signal.' : asTyped(said).slice(0, 100);
}

/** Where a paper's form is, with what it opens with: `photo` is its own copy of the paper. */
export type PaperForm = {
  pathname: '/new/receipt' | '/new/bill' | '/new/money-in';
  params?: { photo?: string; prefill?: string; statement?: string };
};

/** The form that a paper belongs in, filled with what was read off it; null for a paper that isn't about money. */
export function formFor(
  { kind, receipt, bill, moneyIn }: NonNullable<Read<'auto'>['reply']>,
  photo?: string,
): PaperForm | null {
  if (kind === 'other') return null;
  const prefill = JSON.stringify(receipt ?? bill ?? moneyIn ?? {});
  if (kind === 'money_in') return { pathname: '/new/money-in', params: { prefill } };
  const params = { ...(photo && { photo }), prefill };
  if (kind === 'receipt') return { pathname: '/new/receipt', params };
  return { pathname: '/new/bill', params: { ...params, statement: kind === 'statement' ? '1' : '' } };
}
