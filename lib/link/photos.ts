import { fileSize, readBase64 } from '@/lib/device/files';
import { setBillDocPath } from '@/lib/store/bills';
import { select } from '@/lib/store/db';
import { setReceiptPhotoUrl } from '@/lib/store/receipts';
import { apiHeaders } from './call';
import type { AnyRow } from './merge';
import { post } from './request';
import { stillWanted } from './turns';

type Photo = { id: string; photoUri: string; docPath: string | null };

/**
 * Sends the receipt and bill photos that are only on this phone. One that doesn't go is left for the next run; gives
 * how many are left whose files are still here.
 */
export async function uploadPhotos(joinCode: string, signal?: AbortSignal) {
  let left = 0;
  const send = async (key: string, uri: string, keep: (path: string) => Promise<unknown>) => {
    if (signal) stillWanted(signal);
    if ((await fileSize(uri).catch(() => null)) === null) return;
    try {
      const body = { joinCode, receiptId: key, imageBase64: await readBase64(uri) };
      const headers = await apiHeaders().catch(() => undefined);
      const { ok, reply } = await post<{ path?: string }>('/api/photo', body, headers, { seconds: 45, signal });
      if (ok && reply.path) return void (await keep(reply.path));
    } catch {
      // no signal, or a file that can't be read
    }
    left++;
  };

  const receipts = await select<Photo>(
    undefined,
    `SELECT id, photoUri FROM receipts WHERE photoUri LIKE 'file%' AND COALESCE(photoUrl, '') = ''`,
  );
  for (const { id, photoUri } of receipts) await send(id, photoUri, (path) => setReceiptPhotoUrl(id, path));

  const bills = await select<Photo>(undefined, `SELECT id, photoUri, docPath FROM bills WHERE photoUri LIKE 'file%'`);
  for (const { id, photoUri, docPath } of bills) {
    const key = billPhotoKey(id, photoUri);
    if (!docPath || isOtherPhoto(docPath, key)) await send(key, photoUri, (path) => setBillDocPath(id, path));
  }
  return left;
}

/** Names a bill's photo by the bill and the file, so that a new photo doesn't pass for the one it replaces. */
export function billPhotoKey(billId: string, photoUri: string) {
  const file = photoUri
    .split('/')
    .pop()!
    .replace(/\.[^.]*$/, '');
  return `bill-${billId.replace(/[^a-z0-9-]/gi, '')}-${file.replace(/[^a-z0-9]/gi, '').slice(-16)}`;
}

/** A stored path that holds another photo of this bill than the one with this key; any other document stays. */
const isOtherPhoto = (docPath: string, key: string) => docPath.includes('/bill-') && !docPath.endsWith(`/${key}.jpg`);

/**
 * Whether another phone has given the bill a new photo since this phone's own went up. Two phones that each held on to
 * their own would send them in turns for ever, and show their farmers different ones.
 */
export function isPhotoReplaced(bill: AnyRow, sentAs: string | number | null) {
  if (!bill.photoUri || !bill.docPath || !sentAs) return false;
  const key = billPhotoKey(String(bill.id), String(bill.photoUri));
  return String(sentAs).endsWith(`/${key}.jpg`) && isOtherPhoto(String(bill.docPath), key);
}
