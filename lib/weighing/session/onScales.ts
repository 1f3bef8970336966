/**
 * Who stands on the scales. An animal whose weight was added stands there a while longer, and shifts its feet: each time
 * the scales settle anew. So nothing that they show counts for another animal until that one has left.
 */
export type OnScales = {
  /** Who stands there; null while nobody does, or nobody knows who it is. */
  who: Known | null;
  /** The weight of whoever stands there has settled. */
  settled: boolean;
  /** The most that they have shown of whoever stands there. */
  most: number;
  /**
   * The most that they showed of one that left without a weight: it may be back, or gone for good. Endless where nobody
   * knows who comes next; 0 where that is clear.
   */
  missed: number;
  /** When a silence could have begun, in milliseconds. */
  heardAt: number;
  /** They send a nought when nothing stands on them: when they are silent, the link is. */
  sendNought: boolean;
  /** Which scales they are; '' while none were connected. */
  name: string;
};

/** An animal whose tag was read or typed; one that isn't on the farm has no id. */
export type Known = { id: string; tag: string };

const NOBODY = { who: null, settled: false, most: 0 };
export const EMPTY: OnScales = { ...NOBODY, missed: 0, heardAt: 0, sendNought: false, name: '' };

/** Others that have sent nothing for so long stand empty, in milliseconds: nobody is followed by the next one in less. */
const SILENCE = 5000;
/** Less than this is mud, not an animal. */
const NOUGHT = 5;

/** Whether somebody stands there. */
export const isLoaded = ({ who, most }: OnScales) => !!who || most >= NOUGHT;

/** Whether nothing came for so long that another animal may stand there. */
export const wasSilent = ({ heardAt }: OnScales, at: number) => at - heardAt >= SILENCE;

/** Whether a reading shows that whoever stood there has left: it ends a silence, or is less than half of that one. */
export const hasLeft = (scales: OnScales, kg: number, at: number) =>
  isLoaded(scales) && (kg < Math.max(NOUGHT, scales.most / 2) || (!scales.sendNought && wasSilent(scales, at)));

/** After a reading. */
export function heard(was: OnScales, kg: number, at: number): OnScales {
  const scales = hasLeft(was, kg, at) ? emptied(was) : was;
  return {
    ...scales,
    most: Math.max(scales.most, kg),
    heardAt: at,
    sendNought: scales.sendNought || kg < NOUGHT,
  };
}

/** Once nobody stands there. */
export const emptied = (scales: OnScales): OnScales => ({ ...scales, ...NOBODY });

/**
 * After the link or the app has slept. Nobody knows what the scales did meanwhile, so that was no silence; and of other
 * scales nobody knows yet what they send. One that was weighed is still to be seen leaving.
 */
export function woken(scales: OnScales, at: number, name = scales.name): OnScales {
  const isKnown = scales.who && scales.settled;
  return {
    ...scales,
    ...(wasSilent(scales, at) && !isKnown && NOBODY),
    heardAt: at,
    sendNought: scales.sendNought && name === scales.name,
    name,
  };
}

/**
 * After a weight was added. One typed by hand may be wrong, so the animal leaves by what the scales show of it, unless
 * that is too little to be of any animal so heavy.
 */
export const added = (scales: OnScales, { id, tag }: Known, kg: number, at: number): OnScales => ({
  ...scales,
  who: { id, tag },
  settled: true,
  most: scales.most > kg / 4 ? scales.most : kg,
  missed: 0,
  heardAt: at,
  // Where the last animal seemed to stand there still, the nought that it left behind may never have been sent.
  sendNought: scales.sendNought && (!scales.who || scales.who.id === id),
});

/**
 * Whether one that left without a weight may have gone for good. One that stepped back had no more than its front feet on,
 * and a knock or a man on the scales is less than an animal, too.
 */
export const mayHaveGone = ({ missed }: OnScales, kg: number) => missed > (kg * 2) / 3;
