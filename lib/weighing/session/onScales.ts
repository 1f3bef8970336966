/**
 * Whose weight the scales show. An animal whose weight was added stands there a while longer, and shifts its feet: each
 * time the scales settle anew. So nothing that they show counts for another animal until that one has left.
 */
export type OnScales = {
  /** The animal that stands there and isn't the next to be weighed, mostly since it was; null once it has left. */
  last: { animalId: string; tag: string; kg: number } | null;
  /** What they showed last; 0 while there is no knowing. */
  kg: number;
  /** When a silence could have begun, in milliseconds. */
  heardAt: number;
  /** The most that they have shown of whoever stands there. */
  most: number;
  /**
   * The most that they showed of one that left without a weight, or endless where nobody knows whose the next weight is; 0
   * once that is clear.
   */
  missed: number;
  /** They send a nought when nothing stands on them: when they are silent, the link is. */
  sendNought: boolean;
  /** Which scales they are; '' while none were connected. */
  name: string;
};

/** An animal whose tag was read or typed. */
export type Known = { id: string; tag: string };

export const EMPTY: OnScales = { last: null, kg: 0, heardAt: 0, most: 0, missed: 0, sendNought: false, name: '' };

/** Others that have sent nothing for so long stand empty, in milliseconds: nobody is followed by the next one in less. */
const SILENCE = 5000;
/** Less than this is mud, not an animal. */
const NOUGHT = 5;

/** Whether somebody stands there. */
export const isLoaded = ({ kg }: OnScales) => kg >= NOUGHT;

/** Whether nothing came for so long that another animal may stand there. */
export const wasSilent = ({ heardAt }: OnScales, at: number) => at - heardAt >= SILENCE;

/** Whether a reading shows that whoever stood there has left: it ends a silence, or is less than half of that one. */
export const hasLeft = (scales: OnScales, kg: number, at: number) => {
  const { last, most, sendNought } = scales;
  if (!last && !isLoaded(scales)) return false;
  return kg < Math.max(NOUGHT, (last?.kg ?? most) / 2) || (!sendNought && wasSilent(scales, at));
};

/** After a reading. */
export const heard = (scales: OnScales, kg: number, at: number): OnScales => ({
  ...scales,
  last: hasLeft(scales, kg, at) ? null : scales.last,
  most: hasLeft(scales, kg, at) ? kg : Math.max(scales.most, kg),
  kg,
  heardAt: at,
  sendNought: scales.sendNought || kg < NOUGHT,
});

/** Once it is known who stands there. */
export const known = (scales: OnScales): OnScales => (isLoaded(scales) ? { ...scales, missed: 0 } : scales);

/** Once another animal is selected while this one stands there. */
export const heldBy = (scales: OnScales, { id, tag }: Known): OnScales =>
  isLoaded(scales) && !scales.last ? { ...scales, last: { animalId: id, tag, kg: scales.kg } } : scales;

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
export const added = (scales: OnScales, { id, tag }: Known, kg: number, at: number): OnScales => ({
  ...scales,
  last: { animalId: id, tag, kg: scales.kg > kg / 4 ? scales.kg : kg },
  heardAt: at,
  missed: 0,
  // Where the last animal seemed to stand there still, the nought that it left behind may never have been sent.
  sendNought: scales.sendNought && mayBeOf(scales, id),
});

/** Whether what they show may be this animal's weight. */
export const mayBeOf = ({ last }: OnScales, animalId: string) => !last || last.animalId === animalId;

/**
 * Whether one that left without a weight may have gone for good. One that stepped back had no more than its front feet on,
 * and a knock or a man on the scales is less than an animal, too.
 */
export const mayHaveGone = ({ missed }: OnScales, kg: number) => missed > (kg * 2) / 3;
