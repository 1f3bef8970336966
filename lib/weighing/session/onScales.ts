import type { AnimalRecord } from '@/lib/store/herd/animals';

/** What is known of whoever stands on the scales. */
export type OnScales = {
  /** The most that they have shown of it; 0 while they are empty. */
  most: number;
  /** Who it is, where that was settled by a tag that was read in its place. */
  who: AnimalRecord | null;
  /** A tag came in while it stood there and had no weight. */
  isNamed: boolean;
  /** The id of the animal on the list that has its weight. */
  weighed: string | null;
  /** What they showed last. */
  last: number;
  /** When they sent something last, in milliseconds. */
  heardAt: number;
  /** They send a nought when nothing stands on them: when they are silent, the link is. */
  sendNought: boolean;
};

const NOBODY = { most: 0, who: null, isNamed: false, weighed: null };
export const EMPTY: OnScales = { ...NOBODY, last: 0, heardAt: 0, sendNought: false };

/** After so many milliseconds without a word another animal may stand there: nobody is followed by the next one in less. */
const SILENCE = 5000;
/** Less than this is mud, not an animal. */
const NOUGHT = 5;

const wasSilent = ({ heardAt }: OnScales, at: number) => at - heardAt >= SILENCE;

/** Whether somebody stands there, as far as they tell it. */
export const isLoaded = (scales: OnScales, at: number) => scales.most > 0 && !wasSilent(scales, at);

/**
 * After a reading, given who is next. One of less than half of what stood there is of that one as it leaves, and another
 * steps on once they show more again.
 */
export function heard(was: OnScales, kg: number, at: number, next: AnimalRecord | null): OnScales {
  const scales = { ...was, last: kg, heardAt: at, sendNought: was.sendNought || kg < NOUGHT };
  if (isLoaded(was, at) && kg >= Math.max(NOUGHT, was.most / 2)) return { ...scales, most: Math.max(was.most, kg) };
  const isOn = kg >= NOUGHT && (wasSilent(was, at) || (!was.most && kg > was.last));
  if (!isOn) return { ...scales, ...NOBODY };
  const who = was.sendNought && wasSilent(was, at) ? null : next; // who stepped on unheard nobody knows
  return { ...scales, ...NOBODY, most: kg, who };
}
