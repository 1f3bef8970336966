import { deleteFile, fileSize, inDocuments, readBase64, writeBase64 } from '@/lib/device/files';
import { takePending } from '@/lib/device/pendingPhoto';
import type { NoPhoto, Photo } from '@/lib/device/photos';
import { oneByOne } from '@/lib/link/oneByOne';

const address = () => inDocuments('pending-photo.jpg');

/**
 * Where the photo lies that was taken while Android had ended the app, if there is one. It is kept from the next start on,
 * until its paper is read or the farmer deletes it.
 */
export const pendingPhoto = oneByOne(async () => {
  const photo = await takePending();
  if (photo) await writeBase64(address(), photo);
  return (await fileSize(address())) ? address() : null;
});

/** A form must not keep it where it lies: it goes from there. */
export const readPending = (): Promise<Photo | NoPhoto> =>
  readBase64(address()).then(
    (base64) => ({ base64, address: '' }),
    () => 'failed',
  );

export const dropPending = () => deleteFile(address()).catch(() => {});
