import type { ImagePickerAsset } from 'expo-image-picker';
import { readBase64 } from './files';
import type { Photo } from './photos';

/** The longer side in pixels: as a good phone's camera takes it, and the most that every browser draws. */
const LONGEST = 4096;

/** A browser hands over the file as it is, often of many megabytes. Drawn anew it is as small as a phone's. */
export async function asJpeg({ uri }: ImagePickerAsset, quality: number): Promise<Photo> {
  const picture = await createImageBitmap(await (await fetch(uri)).blob());
  const scale = Math.min(1, LONGEST / Math.max(picture.width, picture.height));
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(picture.width * scale);
  canvas.height = Math.round(picture.height * scale);
  const pen = canvas.getContext('2d')!;
  pen.fillStyle = 'white'; // a JPEG has no see-through parts: they would turn black, as the print on them is
  pen.fillRect(0, 0, canvas.width, canvas.height);
  pen.drawImage(picture, 0, 0, canvas.width, canvas.height);
  picture.close();
  URL.revokeObjectURL(uri);
  const jpeg = await new Promise<Blob | null>((drawn) => canvas.toBlob(drawn, 'image/jpeg', quality));
  if (!jpeg) throw new Error('The browser can’t draw that picture');
  const address = URL.createObjectURL(jpeg);
  return { base64: await readBase64(address), address };
}
