import type { NoPhoto, Photo } from '@/lib/device/photos';
import type { EarTagsReading, PassportsReading } from './readings';
import { mb, NO_PHOTO, readPaper, unreadOf, type Unread } from './readPaper';

/** What is read off animals and their passports. */
type Readings = { passports: PassportsReading; eartags: EarTagsReading };

/** What the farmer is told when a photo isn't read, with what else there is to do. `size` is the photo's. */
export type PhotoWords = {
  tooBig: string;
  tooBigForHost: string;
  late: (seconds: number) => string;
  lost: (seconds: number, size: string) => string;
  unread: (status: number) => string;
};

type Read<M extends keyof Readings> =
  { reading: Readings[M]; error?: undefined } | { reading?: undefined; error: string };

/**
 * Has a photo read, or says why it isn't. Null when there is nothing to say: the farmer thought better of it, or `signal`
 * tells that nobody waits for the answer any more.
 */
export async function readPhoto<M extends keyof Readings>(
  mode: M,
  photo: Photo | NoPhoto,
  words: PhotoWords,
  signal?: AbortSignal,
): Promise<Read<M> | null> {
  if (signal?.aborted) return null;
  if (typeof photo === 'string') return NO_PHOTO[photo];
  const start = Date.now();
  const read = () => readPaper(mode, { imageBase64: photo.base64 }, { signal });
  let { reply, unread } = await read();
  if (unread?.why === 'no signal' && !signal?.aborted) ({ reply, unread } = await read()); // the next may get through
  if (signal?.aborted) return null;
  const reading = (reply as { [Named in M]?: Readings[Named] } | undefined)?.[mode];
  if (reading) return { reading };
  const seconds = Math.round((Date.now() - start) / 1000);
  return { error: inWords(unreadOf({ reply, unread }), words, seconds, mb(photo.base64.length)) };
}

function inWords({ why, said, status = 200 }: Unread, words: PhotoWords, seconds: number, size: string) {
  if (why === 'too big') return `That photo's ${size} — too big to send. ${words.tooBig}`;
  if (why === 'too big for the host') return words.tooBigForHost;
  if (why === 'late') return words.late(seconds);
  return why === 'no signal' ? words.lost(seconds, size) : (said ?? words.unread(status));
}
