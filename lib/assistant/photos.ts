import { deleteFile, inDocuments, listFolder, writeBase64 } from '@/lib/device/files';
import { TOVO_PHOTOS } from '@/lib/store/talk/tovoChat';
import { readChat } from './chat';

/** A photo that goes with the next question. */
export type PendingPhoto = {
  /** Where it lies on this phone. */
  uri: string;
  /** The picture, as a JPEG. */
  base64: string;
};

/** Keeps a question's photos for as long as the chat shows them: where they come from, they may be gone tomorrow. */
export async function keepPhotos(photos: readonly PendingPhoto[]): Promise<PendingPhoto[]> {
  if (!photos.length) return [];
  await dropPhotos().catch(() => {});
  return Promise.all(
    photos.map(async (photo, i) => {
      const uri = inDocuments(`${TOVO_PHOTOS}${Date.now()}-${i}.jpg`);
      return writeBase64(uri, photo.base64).then(
        () => ({ ...photo, uri }),
        () => photo, // a full phone can still ask
      );
    }),
  );
}

/** Deletes the photos that the chat doesn't show any more. */
export async function dropPhotos() {
  const names = await listFolder(inDocuments(TOVO_PHOTOS)).catch(() => []);
  if (!names.length) return;
  const shown = (await readChat()).flatMap(({ images }) => images ?? []);
  for (const name of names)
    if (!shown.some((address) => address.endsWith(`/${name}`)))
      await deleteFile(inDocuments(TOVO_PHOTOS + name)).catch(() => {});
}
