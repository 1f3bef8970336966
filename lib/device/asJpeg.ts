import type { ImagePickerAsset } from 'expo-image-picker';
import type { Photo } from './photos';

/** A phone hands over a small JPEG, whatever kind the picked file itself is. */
export const asJpeg = async ({ uri, base64 }: ImagePickerAsset, _quality: number): Promise<Photo> => ({
  base64: base64 ?? '',
  address: uri,
});
