import {
  CameraType,
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync,
  type ImagePickerOptions,
} from 'expo-image-picker';
import { asJpeg } from './asJpeg';

export type Photo = {
  /** The picture as a JPEG: what is sent, and what is kept, by `writeBase64`. */
  base64: string;
  /** Where a picture component finds it while the app runs. */
  address: string;
};

/** The farmer thought better of it, the camera is turned off for Tavrel, or what came is no picture that can be read. */
export type NoPhoto = 'cancelled' | 'refused' | 'failed';

/** Opens the camera for one photo. `quality` is a JPEG's, from 0 to 1. */
export async function takePhoto(quality: number): Promise<Photo | NoPhoto> {
  const { granted } = await requestCameraPermissionsAsync();
  return granted ? photoFrom(launchCameraAsync, quality) : 'refused';
}

/** Lets the farmer choose one of the photos on the phone, which asks for no permission. */
export const choosePhoto = (quality: number): Promise<Photo | NoPhoto> => photoFrom(launchImageLibraryAsync, quality);

type Open = typeof launchCameraAsync;

async function photoFrom(open: Open, quality: number): Promise<Photo | NoPhoto> {
  const options: ImagePickerOptions = { mediaTypes: 'images', quality, base64: true, cameraType: CameraType.back };
  try {
    const { assets } = await open(options);
    if (!assets?.[0]) return 'cancelled';
    const photo = await asJpeg(assets[0], quality);
    return photo.base64 ? photo : 'failed';
  } catch {
    return 'failed';
  }
}
