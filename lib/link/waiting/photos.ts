import { textIn } from '@/lib/base/shape';
import { fileSize, readBase64 } from '@/lib/device/files';
import { notifyNow } from '@/lib/device/notify';
import type { Farm } from '@/lib/link/actions';
import { ask } from '@/lib/link/ask';
import { isUnknownFarm, NoAnswer, Refused } from '@/lib/link/failures';
import type { AnyRow } from '@/lib/link/sync/merge';
import { stillWanted } from '@/lib/link/sync/turns';
import { select, write, type Db } from '@/lib/store/db';
import { meta, setMeta } from '@/lib/store/meta';
import { setBillDocPath } from '@/lib/store/money/bills';
import { setReceiptPhotoUrl } from '@/lib/store/money/receipts';

export type UploadPhoto = { ask: Farm & { receiptId: string; imageBase64: string }; reply: { path?: string } };

type Photo = { key: string; uri: string; keep: (path: string) => Promise<unknown> };

/** Photos that took longer than they may: the others go first, so that none waits for ever behind one of them. */
const late = new Set<string>();

/** Files that the service host found too large. It would say so with every run, each time after the whole photo. */
const tooLarge = new Set<string>();

/** How many photos a run left on this phone: those that another may bring up, and those that none will. */
type Left = { waiting: number; tooLarge: number };

let left: Left = { waiting: 0, tooLarge: 0 };

/** Whether the last run left photos behind that another may bring up. */
export const photosWait = () => left.waiting > 0;

/**
 * Sends the receipt and bill photos that are only on this phone, and gives how many of those whose files are still here
 * didn't go.
 */
export async function uploadPhotos(joinCode: string, signal?: AbortSignal) {
  const photos = [...(await receiptPhotos()), ...(await billPhotos())];
  photos.sort((a, b) => Number(late.has(a.key)) - Number(late.has(b.key)));
  let isSilent = false;
  left = { waiting: 0, tooLarge: 0 };
  for (const { key, uri, keep } of photos) {
    if (signal) stillWanted(signal);
    if ((await fileSize(uri).catch(() => null)) === null) continue;
    try {
      const path = isSilent || tooLarge.has(uri) ? undefined : await upload(joinCode, key, uri, signal);
      if (path) {
        await keep(path);
        continue;
      }
    } catch (error) {
      if (isUnknownFarm(error)) throw error; // nor would it take any other
      if (error instanceof Refused && error.status === 413) {
        tooLarge.add(uri);
        await tellTooLarge(uri).catch(() => {});
      }
      // A dead connection would take as long over each of the others, and hold up the records behind them.
      isSilent = error instanceof NoAnswer && error.isLate;
      if (isSilent) late.add(key);
    }
    left[tooLarge.has(uri) ? 'tooLarge' : 'waiting']++;
  }
  return left;
}

/** Once for each photo, however often the app starts anew and tries it again. */
async function tellTooLarge(uri: string) {
  const isNews = await write(async (db) => {
    const told = await meta('photosTooLarge', db);
    if (!told.includes(uri)) await setMeta('photosTooLarge', [...told, uri], db);
    return !told.includes(uri);
  });
  if (isNews)
    await notifyNow({
      title: 'A photo is too large to back up',
      body: "It's kept on this phone with its bill or receipt, but your other phones won't show it.",
    });
}

async function upload(joinCode: string, receiptId: string, uri: string, signal?: AbortSignal) {
  const body = { joinCode, receiptId, imageBase64: await readBase64(uri) };
  return textIn((await ask<UploadPhoto>('/api/photo', body, { keyless: true, signal })).path);
}

/** A file on this phone. */
const IS_HERE = `photoUri LIKE 'file%'`;

/** Has the photos that are on this phone go up again, to a farm that has none of them. */
export async function sendPhotosAnew(db: Db) {
  await db.run(`UPDATE receipts SET photoUrl = NULL WHERE ${IS_HERE}`);
  await db.run(`UPDATE bills SET docPath = NULL WHERE ${IS_HERE} AND docPath LIKE '%/bill-%'`);
}

async function receiptPhotos() {
  const found = await select<{ id: string; photoUri: string }>(
    undefined,
    `SELECT id, photoUri FROM receipts WHERE ${IS_HERE} AND COALESCE(photoUrl, '') = ''`,
  );
  return found.map(({ id, photoUri }): Photo => ({
    key: id,
    uri: photoUri,
    keep: (path) => setReceiptPhotoUrl(id, path),
  }));
}

async function billPhotos() {
  const found = await select<{ id: string; photoUri: string; docPath: string | null }>(
    undefined,
    `SELECT id, photoUri, docPath FROM bills WHERE ${IS_HERE}`,
  );
  return found.flatMap(({ id, photoUri, docPath }): Photo[] => {
    const key = billPhotoKey(id, photoUri);
    if (docPath && !isOtherPhoto(docPath, key)) return [];
    return [{ key, uri: photoUri, keep: (path) => setBillDocPath(id, path) }];
  });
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
