import type { ImagePickerAsset } from 'expo-image-picker';
import { readBase64 } from './files';
import type { Frame } from './photos';

/**
 * The picked picture as a data URL; empty where there is none. A phone has had it cut to the frame. The JPEG that comes with a
 * PNG is black where that is see-through, so a logo stays a PNG unless it is too long.
 */
export async function framed({ uri, base64, mimeType }: ImagePickerAsset, { most }: Frame) {
  const png = mimeType === 'image/png' ? `data:image/png;base64,${await readBase64(uri)}` : '';
  if (png && png.length <= most) return png;
  return base64 ? `data:image/jpeg;base64,${base64}` : '';
}
