import type { ImagePickerAsset } from 'expo-image-picker';
import { readBase64 } from './files';
import type { Frame, Photo } from './photos';

/** The longer side in pixels: as a good phone's camera takes it, and the most that every browser draws. */
const LONGEST = 4096;

/** A browser hands over the file as it is, often of many megabytes. Drawn anew it is as small as a phone's. */
export async function asJpeg({ uri }: ImagePickerAsset, quality: number): Promise<Photo> {
  const canvas = await drawn(uri);
  const jpeg = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg', quality));
  if (!jpeg) throw new Error('The browser can’t draw that picture');
  const address = URL.createObjectURL(jpeg);
  return { base64: await readBase64(address), address };
}

/** The picked picture drawn anew: all of it, or what of its middle has the frame's shape. */
export async function drawn(uri: string, frame?: Frame) {
  const picture = await createImageBitmap(await (await fetch(uri)).blob());
  const fit = frame && Math.min(picture.width / frame.width, picture.height / frame.height);
  const [width, height] = fit ? [frame.width * fit, frame.height * fit] : [picture.width, picture.height];
  const scale = Math.min(1, (frame ? Math.max(frame.width, frame.height) : LONGEST) / Math.max(width, height));
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(width * scale);
  canvas.height = Math.round(height * scale);
  const pen = canvas.getContext('2d')!;
  pen.fillStyle = 'white'; // a JPEG has no see-through parts: they would turn black, as the print on them is
  pen.fillRect(0, 0, canvas.width, canvas.height);
  const [left, top] = [(picture.width - width) / 2, (picture.height - height) / 2];
  pen.drawImage(picture, left, top, width, height, 0, 0, canvas.width, canvas.height);
  picture.close();
  URL.revokeObjectURL(uri);
  return canvas;
}
