import { deleteFile, fileSize, inDocuments, readBase64, writeBase64 } from '@/lib/device/files';
import type { Photo } from '@/lib/device/photos';
import { select } from '@/lib/store/db';

/** A paper's photo in its form; one without `base64` lies where it is kept already. */
export type PaperPhoto = Pick<Photo, 'address'> & Partial<Pick<Photo, 'base64'>>;

/** A photo that was taken elsewhere. It is read at once: the phone may clear its file away before the paper is saved. */
export const photoAt = async (address: string): Promise<PaperPhoto> =>
  address.startsWith(inDocuments()) ? { address } : { address, base64: await readBase64(address) };

/** A kept paper's photo; null where it has none, or its file isn't on this phone. */
export const photoHere = async ({ photoUri }: { photoUri: string | null }) =>
  photoUri && (await fileSize(photoUri).catch(() => null)) !== null ? photoUri : null;

/** Keeps a paper's photo and saves the paper with the address; where that gives null or fails, the file goes again. */
export async function withPhoto<Saved>(
  photo: PaperPhoto | undefined,
  save: (photoUri: string | null) => Promise<Saved | null>,
) {
  if (!photo?.base64) return save(photo?.address ?? null);
  const photoUri = inDocuments(`bills/${Date.now()}.jpg`);
  let saved: Saved | null = null;
  try {
    await writeBase64(photoUri, photo.base64);
    saved = await save(photoUri);
    return saved;
  } finally {
    if (saved === null) await deleteFile(photoUri).catch(() => {});
  }
}

/** Clears away the photo that a bill had, unless another paper has it too. Where that fails, it only takes up room. */
export async function dropPhoto(photoUri?: string | null) {
  if (!photoUri || !/\/bills\/\d+\.jpg$/.test(photoUri)) return; // not a copy of ours
  const sql = 'SELECT id FROM bills WHERE photoUri = ?1 UNION ALL SELECT id FROM receipts WHERE photoUri = ?1';
  try {
    if (!(await select(undefined, sql, photoUri)).length) await deleteFile(photoUri);
  } catch {}
}
