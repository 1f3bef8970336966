import { tagKey } from '@/lib/base/compareTags';
import { fmtCount } from '@/lib/base/format';
import { takePhoto } from '@/lib/device/photos';
import type { PassportDetails, PassportsReading } from '@/lib/link/papers/readings';
import { readPhoto, type PhotoWords } from '@/lib/link/papers/readPhoto';

/** What a photo of cattle passports held, or in `error` why it wasn't read. */
export type PassportScan<Animal> = {
  /** The animals on offer that it names. */
  matched: Animal[];
  /** Its other tags, as they were read. */
  notOnFarm: string[];
  /** What the passports say of those, one by one. */
  newDetails?: PassportDetails[];
  /** One entry for each passport that couldn't be read. */
  unreadable: unknown[];
  error?: string;
};

const WORDS: PhotoWords = {
  tooBig: 'Stand back a bit and take it again.',
  tooBigForHost: "That photo's too big to send. Try again from a bit further back.",
  late: (seconds) =>
    `That took too long — ${seconds}s and no answer. Try again nearer the house, or pick them by hand.`,
  lost: (seconds, size) =>
    seconds < 4
      ? 'No signal — reading passports needs a bar or two. Pick the animals by hand and it still saves.'
      : `The connection dropped twice, ${seconds}s in, sending a ${size} photo. Pick the animals by hand and it still saves.`,
  unread: (status) => `The server couldn't read those (${status}). Pick the animals by hand.`,
};

/**
 * Photographs passports and finds their animals among those on offer. Null when the farmer thought better of it, and once
 * `signal` was aborted: a form that is left aborts it, and so neither hears of an answer that comes later nor acts on it.
 */
export async function scanPassports<Animal extends { tag: string }>(
  animals: readonly Animal[],
  signal?: AbortSignal,
): Promise<PassportScan<Animal> | null> {
  const read = await readPhoto('passports', await takePhoto(0.4), WORDS, signal);
  if (read?.reading) return matchPassports(animals, read.reading);
  return read && { matched: [], notOnFarm: [], unreadable: [], error: read.error };
}

/** Tags are compared as those in the records are. A tag that was read twice is one animal. */
function matchPassports<Animal extends { tag: string }>(
  animals: readonly Animal[],
  { tags, details, unreadable }: PassportsReading,
): PassportScan<Animal> {
  const onOffer = new Map(animals.map((animal) => [tagKey(animal.tag), animal]));
  const read = new Map((tags ?? []).map((tag) => [tagKey(String(tag)), String(tag)]));
  read.delete('');
  const notOnFarm = [...read].filter(([key]) => !onOffer.has(key));
  return {
    matched: [...read.keys()].flatMap((key) => onOffer.get(key) ?? []),
    notOnFarm: notOnFarm.map(([, tag]) => tag),
    newDetails: notOnFarm.map(([key, tag]) => details?.find((one) => tagKey(String(one.tag)) === key) ?? { tag }),
    unreadable: unreadable ?? [],
  };
}

/** What came of a photo, for the farmer to read. */
export function describeScan({ matched, notOnFarm, unreadable, error }: PassportScan<unknown>) {
  if (error) return error;
  const tags = notOnFarm.length === 1 ? 'tag is' : 'tags are';
  return [
    matched.length ? `Picked ${fmtCount(matched.length, 'animal')}.` : 'No passports matched anything on your farm.',
    notOnFarm.length && `${notOnFarm.length} ${tags} not on your farm yet: ${notOnFarm.join(', ')}.`,
    unreadable.length && `${fmtCount(unreadable.length, 'passport')} couldn't be read — add those by hand.`,
  ]
    .filter(Boolean)
    .join(' ');
}
