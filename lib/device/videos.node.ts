import type { NoPhoto } from './photos';
import type { Video } from './videos';

/** For tests: what the camera and the library give next. With nothing laid ready the farmer thinks better of it. */
export const videos: (Video | NoPhoto)[] = [];

const next = async (_seconds: number) => videos.shift() ?? 'cancelled';
export const takeVideo = next;
export const chooseVideo = next;
