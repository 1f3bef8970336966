import type { NoPhoto, Photo } from '@/lib/device/photos';
import { ask } from './ask';
import { NoAnswer, Refused } from './failures';

/** What a passport says of its animal. Any of it may be missing. */
export type PassportDetails = {
  tag: string;
  breed?: string | null;
  sex?: string | null;
  dob?: string | null;
  damTag?: string | null;
};

/** What the service host reads off a photo, by what it is asked to look for. */
export type Readings = {
  passports: { tags?: string[]; details?: PassportDetails[]; unreadable?: unknown[] };
  eartags: { tags?: string[]; unreadable?: string[] };
};
export type Mode = keyof Readings;

export type ReadPhoto<M extends Mode = Mode> = {
  ask: { imageBase64: string; mediaType: 'image/jpeg'; mode: M };
  reply: { [Read in M]?: Readings[Read] };
};

/** The most characters of base64 that are sent: a photo of 3 MB. */
export const MAX_UPLOAD = 4_000_000;

/** How large a photo of so many characters is. */
export const mb = (length: number) => `${((length * 0.75) / 1_000_000).toFixed(1)}MB`;

/** One try at having a photo read. */
export const upload = <M extends Mode>(imageBase64: string, mode: M, signal?: AbortSignal) =>
  ask<ReadPhoto<M>>('/api/receipt-scan', { imageBase64, mediaType: 'image/jpeg', mode }, { seconds: 100, signal });

/** What the farmer is told when a photo isn't read, with what else there is to do. `size` is the photo's. */
export type PhotoWords = {
  tooBig: string;
  tooBigForHost: string;
  late: (seconds: number) => string;
  lost: (seconds: number, size: string) => string;
  unread: (status: number) => string;
};

type Read<M extends Mode> = { reading: Readings[M]; error?: undefined } | { reading?: undefined; error: string };

/**
 * Has a photo read, or says why it isn't. Null when there is nothing to say: the farmer thought better of it, or `signal`
 * tells that nobody waits for the answer any more.
 */
export async function readPhoto<M extends Mode>(
  mode: M,
  photo: Photo | NoPhoto,
  words: PhotoWords,
  signal?: AbortSignal,
): Promise<Read<M> | null> {
  if (photo === 'cancelled' || signal?.aborted) return null;
  if (photo === 'refused')
    return { error: "The camera is switched off for Tavrel. Turn it on in your phone's settings." };
  if (photo === 'failed') return { error: "Couldn't get that photo off the camera. Try once more." };

  const { base64 } = photo;
  const size = mb(base64.length);
  if (base64.length > MAX_UPLOAD) return { error: `That photo's ${size} — too big to send. ${words.tooBig}` };
  const start = Date.now();
  try {
    const reply = await upload(base64, mode, signal).catch((error) => {
      if (!isLost(error) || signal?.aborted) throw error;
      return upload(base64, mode, signal);
    });
    const reading = reply[mode];
    if (!reading) throw new Refused(200, reply);
    return { reading };
  } catch (error) {
    return signal?.aborted ? null : { error: whyNot(error, words, Math.round((Date.now() - start) / 1000), size) };
  }
}

/** Whether the connection failed: the next try may get through. A slow one has had its time. */
const isLost = (error: unknown) =>
  !(error instanceof Refused) && !(error instanceof NoAnswer && (error.isLate || error.status !== undefined));

function whyNot(error: unknown, words: PhotoWords, seconds: number, size: string) {
  if (isLost(error)) return words.lost(seconds, size);
  const { status } = error as Refused | NoAnswer;
  if (status === undefined) return words.late(seconds);
  if (status === 413) return words.tooBigForHost;
  const said = error instanceof Refused && error.reply.error;
  return said && typeof said === 'string' ? said : words.unread(status);
}
