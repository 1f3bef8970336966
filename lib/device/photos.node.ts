import type { Frame, NoPhoto, Photo } from './photos';

/** For tests: what the camera and the photo library give next. With nothing laid ready the farmer thinks better of it. */
export const photos: (Photo | NoPhoto)[] = [];

/** Each time that a photo was asked for. */
export const photosAsked: { from: 'camera' | 'library'; quality: number }[] = [];

const next = async (from: 'camera' | 'library', quality: number) => {
  photosAsked.push({ from, quality });
  return photos.shift() ?? 'cancelled';
};

export const takePhoto = (quality: number) => next('camera', quality);
export const choosePhoto = (quality: number) => next('library', quality);
export const chooseFramed = (_frame: Frame) => next('library', 0.6);
