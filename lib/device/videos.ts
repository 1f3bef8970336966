import {
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync,
  UIImagePickerControllerQualityType,
} from 'expo-image-picker';
import { Platform } from 'react-native';
import type { NoPhoto } from './photos';

/** A video as it was picked. What the phone doesn't tell of it is 0. */
export type Video = { address: string; name: string; ms: number; bytes: number };

/** Opens the camera for one video of so many seconds at most. */
export async function takeVideo(seconds: number): Promise<Video | NoPhoto> {
  const { granted } = await requestCameraPermissionsAsync();
  return granted ? videoFrom(launchCameraAsync, seconds) : 'refused';
}

/** Lets the farmer choose one of the videos on the phone. Not every phone leaves out those that are longer. */
export const chooseVideo = (seconds: number): Promise<Video | NoPhoto> => videoFrom(launchImageLibraryAsync, seconds);

async function videoFrom(open: typeof launchCameraAsync, videoMaxDuration: number): Promise<Video | NoPhoto> {
  const videoQuality = UIImagePickerControllerQualityType.Medium;
  try {
    const { assets } = await open({ mediaTypes: 'videos', videoMaxDuration, videoQuality });
    if (!assets?.[0]) return 'cancelled';
    const { uri: address, fileName, fileSize, duration } = assets[0];
    const length = Number.isFinite(duration) ? duration! : 0;
    const ms = Platform.OS === 'web' ? 1000 * length : length; // a browser tells seconds
    return { address, name: fileName || address, ms, bytes: fileSize ?? 0 };
  } catch {
    return 'failed';
  }
}
