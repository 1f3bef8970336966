import type { ImagePickerAsset } from 'expo-image-picker';
import { drawn } from './asJpeg.web';
import type { Frame } from './photos';

/** A browser lets nobody cut a picture: its middle is taken, in no more pixels than the frame has. */
export const framed = async ({ uri }: ImagePickerAsset, frame: Frame) =>
  (await drawn(uri, frame)).toDataURL('image/jpeg', 0.6);
