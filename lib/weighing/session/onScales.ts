/**
 * Whose weight the scales show. An animal whose weight was added stands there a while longer, and shifts its feet: each
 * time the scales settle anew. So nothing that they show counts for another animal until that one has left.
 */
export type OnScales = {
  /** The animal whose weight was last added, and what it weighed; null once it has left. */
  last: { animalId: string; kg: number } | null;
  /** What they showed last; 0 while there is no knowing. */
  kg: number;
  /** When a silence could have begun, in milliseconds. */
  heardAt: number;
  /** They send a nought when nothing stands on them: when they are silent, the link is. */
  sendNought: boolean;
  /** Which scales they are; '' while none were connected. */
  name: string;
};

export const EMPTY: OnScales = { last: null, kg: 0, heardAt: 0, sendNought: false, name: '' };

/** Others that have sent nothing for so long stand empty, in milliseconds. */
const SILENCE = 5000;
/** Less than this is mud, not an animal. */
const NOUGHT = 5;

/** After a reading: one of less than half the last weight, or one that ends a silence, is no longer that animal's. */
export const heard = ({ last, heardAt, sendNought, name }: OnScales, kg: number, at: number): OnScales => ({
  last: last && kg >= last.kg / 2 && (sendNought || at - heardAt < SILENCE) ? last : null,
  kg,
  heardAt: at,
  sendNought: sendNought || kg < NOUGHT,
  name,
});

/**
 * After the link or the app has slept. Nobody knows what the scales did meanwhile, so that was no silence; and of other
 * scales nobody knows yet what they send.
 */
export const woken = (scales: OnScales, at: number, name = scales.name): OnScales => ({
  ...scales,
  kg: 0,
  heardAt: at,
  sendNought: scales.sendNought && name === scales.name,
  name,
});

/**
 * After a weight was added. One typed by hand may be wrong, so the animal leaves by what the scales show of it, unless
 * that is too little to be of any animal so heavy.
 */
export const added = (scales: OnScales, animalId: string, kg: number, at: number): OnScales => ({
  ...scales,
  last: { animalId, kg: scales.kg > kg / 4 ? scales.kg : kg },
  heardAt: at,
  // Where the last animal seemed to stand there still, the nought that it left behind may never have been sent.
  sendNought: scales.sendNought && mayBeOf(scales, animalId),
});

/** Whether what they show may be this animal's weight. */
export const mayBeOf = ({ last }: OnScales, animalId: string) => !last || last.animalId === animalId;
