import { deleteFile, inDocuments, listFolder, readBase64, writeBase64 } from '@/lib/device/files';
import { takePending } from '@/lib/device/pendingPhoto';
import type { NoPhoto, Photo } from '@/lib/device/photos';
import { oneByOne } from '@/lib/link/oneByOne';

const FOLDER = 'pending-photos';

/**
 * Where the photo lies that was taken while Android had ended the app, if there is one; of several the oldest. Each is kept
 * from the next start on, until its paper is read or the farmer deletes it.
 */
export const pendingPhoto = oneByOne(async () => {
  const photo = await takePending();
  if (photo) await writeBase64(inDocuments(`${FOLDER}/${Date.now()}.jpg`), photo);
  const [oldest] = (await listFolder(inDocuments(FOLDER)).catch(() => [])).sort();
  return oldest ? inDocuments(`${FOLDER}/${oldest}`) : null;
});

/** A form must not keep it where it lies: it goes from there. */
export const readPending = (): Promise<Photo | NoPhoto> =>
  pendingPhoto()
    .then((address) => readBase64(address!))
    .then(
      (base64) => ({ base64, address: '' }),
      () => 'failed',
    );

export async function dropPending() {
  const address = await pendingPhoto().catch(() => null);
  if (address) await deleteFile(address).catch(() => {});
}
