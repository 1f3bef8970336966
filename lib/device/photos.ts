import {
  CameraType,
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync,
  requestMediaLibraryPermissionsAsync,
  type ImagePickerOptions,
} from 'expo-image-picker';
import { asJpeg } from './asJpeg';
import { framed } from './framed';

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

/** What a picture is cut to: its shape, in pixels enough for a sheet of paper, and the most characters that it may have. */
export type Frame = { width: number; height: number; most: number };

/** Lets the farmer choose a photo and cut it to a frame; as a data URL, which may be too long all the same. */
export async function chooseFramed(frame: Frame): Promise<{ address: string } | NoPhoto> {
  const { granted } = await requestMediaLibraryPermissionsAsync(); // an iPhone's cutting needs it
  if (!granted) return 'refused';
  const aspect: [number, number] = [frame.width, frame.height];
  try {
    const cut = { mediaTypes: 'images', quality: 0.6, base64: true, allowsEditing: true, aspect } as const;
    const { assets } = await launchImageLibraryAsync(cut);
    const address = assets?.[0] && (await framed(assets[0], frame));
    return address ? { address } : 'cancelled';
  } catch {
    return 'failed';
  }
}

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
