import { bareTag, sameTag } from '@/lib/base/compareTags';
import { daysBetween } from '@/lib/base/days';
import { tagBox, tagInCode, type TagBox } from '@/lib/herd/tags/tagBox';
import { tagsFromWand } from '@/lib/herd/tags/wand';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { fmtDlwg, type Weighing } from '@/lib/weighing/weighings';
import { added, EMPTY, heldBy, known, type Known, type OnScales } from './onScales';

/** The animals on the farm, newest first. */
export type Herd = {
  animals: readonly AnimalRecord[];
  /** False while some are still to come, or the last reading of them failed: one that isn't there may be on the farm. */
  whole: boolean;
};

export type Weighed = { animalId: string; tag: string; kg: number };

/** A run of animals weighed on one day, as it stands. What happens to it gives the next one. */
export type Session = {
  day: string;
  /** Its first questions are answered: tags and weights count. */
  started: boolean;
  /** What was weighed is being saved, or was: nothing more counts. */
  saving: boolean;
  herd: Herd;
  /** Newest first, and each animal once. */
  weighed: readonly Weighed[];
  /** The animal that the next weight is for. */
  animal: AnimalRecord | null;
  /** Those that the typed digits may mean, or that may stand on the scales. */
  choices: readonly AnimalRecord[];
  /** The choices were all read, and the farmer was asked which of them stands on the scales. */
  asked: boolean;
  /** Others that were read, and may come onto the scales in place of the selected animal. */
  rivals: readonly AnimalRecord[];
  /** Tags that the scales sent while an animal stood there without a weight, in their order. */
  waiting: readonly string[];
  /**
   * Who was to be weighed before the next one was looked for: what stands in the kilos box was typed for it, and it may be on
   * the scales. One that isn't on the farm has no id.
   */
  before: Known | null;
  tag: TagBox;
  kilos: TagBox; // the wand may type a tag here too
  notice: string;
  /** The box to type in next; a new object each time. */
  wanted: { box: 'tag' | 'kilos' };
  scales: OnScales;
  /** The last tag that the scales sent. */
  sentTag: string;
  /** The tag of the animal that left the scales last. It may be read once more on its way. */
  goneTag: string;
  /** The wand has typed a whole tag, and not yet the Return that ends it. */
  returnDue: boolean;
  /** False while this phone can't keep what was weighed. */
  isKept: boolean;
};

export const newSession = (day: string, herd: Herd): Session => ({
  day,
  started: false,
  saving: false,
  herd,
  weighed: [],
  ...nobody(),
  notice: '',
  scales: EMPTY,
  waiting: [],
  sentTag: '',
  goneTag: '',
  returnDue: false,
  isKept: true,
});

/** Both boxes empty, for the next animal. */
export const nobody = () => ({
  animal: null,
  choices: [],
  asked: false,
  rivals: [],
  before: null,
  tag: tagBox(''),
  kilos: tagBox(''),
  wanted: { box: 'tag' as const },
});

export const begin = (session: Session): Session => ({
  ...session,
  ...nobody(),
  waiting: [],
  notice: '',
  scales: { ...session.scales, missed: 0 },
  started: true,
});

/** Back to the first questions, with nothing weighed. */
export const endSession = (session: Session): Session => ({
  ...begin(session),
  started: false,
  saving: false,
  weighed: [],
});

export const select = (session: Session, animal: AnimalRecord): Session => ({
  ...session,
  animal,
  choices: [],
  asked: false,
  rivals: [],
  before: null,
  waiting: [...behind(session, animal), ...session.waiting].filter((tag) => !sameTag(tag, animal.tag)),
  tag: tagBox(animal.tag),
  notice: '',
  wanted: { box: 'kilos' },
  scales: known(session.scales),
});

/** Of several that were read, the later ones are still to come. */
const behind = ({ asked, choices }: Session, animal: AnimalRecord) =>
  asked && choices.includes(animal) ? choices.slice(choices.indexOf(animal) + 1).map(({ tag }) => tag) : [];

export const MOST_CHOICES = 8;

/** Looks for the animal with this tag, or with a tag that ends in these digits. */
export function find(session: Session, text: string): Session {
  const key = bareTag(tagInCode(text));
  const found = animalsWith(key, session.herd.animals);
  if (found[0] && found.length === 1) return select(session, found[0]);
  const notice = found.length ? `${found.length} end in ${key} — which one?` : key && notFound(session, text);
  return {
    ...session,
    animal: null,
    choices: found.slice(0, MOST_CHOICES),
    before: session.before ?? (found.length ? null : strangerIn(text)),
    notice,
    scales: known(session.scales),
  };
}

export function animalsWith(key: string, animals: readonly AnimalRecord[]) {
  if (!key) return []; // nor those without a tag
  const same = animals.filter(({ tag }) => bareTag(tag) === key);
  if (same.length || !/^\d{3,7}$/.test(key)) return same;
  return animals.filter(({ tag }) => bareTag(tag).endsWith(key));
}

/** A whole tag that isn't found is an animal, too; a few digits are a slip. */
const strangerIn = (text: string) => tagsFromWand(text).map((tag) => ({ id: '', tag }))[0] ?? null;

const notFound = ({ herd }: Session, text: string) =>
  herd.whole
    ? `${text.trim()} isn't on your farm`
    : `${text.trim()} isn't found yet: not all your animals have loaded. Try again in a minute.`;

/** A tag that was read, not typed. A reader may read the same one again and again. */
export const readTag = (session: Session, tag: string): Session =>
  session.animal && sameTag(session.animal.tag, tag) ? session : findNext({ ...session, tag: tagBox(tag) }, tag);

const isFound = ({ animal, choices }: Session) => !!animal || choices.length > 0;

/**
 * Looks for the next animal. Kilos that were typed for the one before are neither its own nor lost without a word, nor is
 * it given the weight of one that still stands on the scales.
 */
export function findNext(session: Session, text: string): Session {
  const before = session.animal ?? session.before;
  if (!before || sameTag(before.tag, text)) return find(session, text);
  const { missed, heardAt, sendNought } = session.scales;
  // Where nobody knows whether it stands there, the farmer is asked.
  const isUnsure = heardAt > 0 && (missed > 0 || !sendNought);
  const next = find(isUnsure ? session : { ...session, scales: heldBy(session.scales, before) }, text);
  if (!isFound(next)) return { ...next, before };
  if (next.animal?.id === before.id) return next; // a few digits of the same one
  const kilos = session.kilos.text;
  const lost = kilos && `The ${kilos} kg of ${before.tag} isn't on the list.`;
  // The last one's weight is put right while the next one waits already.
  const isBack = !!next.animal && next.animal.id === session.scales.last?.animalId;
  return {
    ...next,
    kilos: tagBox(''),
    before: null,
    rivals: isUnsure && !isBack && session.animal ? [session.animal] : [],
    scales: isUnsure && !isBack ? { ...next.scales, missed: Infinity } : next.scales,
    waiting: isBack ? [before.tag, ...next.waiting] : next.waiting,
    notice: [lost, next.notice].filter(Boolean).join(' '),
  };
}

/** The first of those whose tags wait is next. */
export function callNext(session: Session): Session {
  const [tag, ...waiting] = session.waiting;
  return tag ? find({ ...session, waiting, tag: tagBox(tag) }, tag) : session;
}

/** The farmer says that the selected animal isn't the one on the scales, but the next. */
export const passOver = (session: Session): Session => callNext({ ...session, ...nobody(), notice: '' });

export const isWeight = (kg: number | null) => kg !== null && kg > 0 && kg <= 2000;

/** Puts a weight on the list; one that the animal had there goes. */
export function add(session: Session, animal: AnimalRecord, kg: number, at: number): Session {
  if (session.saving) return session;
  const { id: animalId, tag } = animal;
  const others = session.weighed.filter((entry) => entry.animalId !== animalId);
  const isAgain = others.length < session.weighed.length;
  const next = {
    ...session,
    weighed: [{ animalId, tag, kg }, ...others],
    waiting: session.waiting.filter((waiting) => !sameTag(waiting, tag)),
    notice: isAgain ? `${tag} weighed again — the new weight replaces the first.` : '',
    scales: added(session.scales, animal, kg, at),
  };
  if (session.animal?.id !== animalId) return next;
  const called = callNext({ ...next, ...nobody() });
  return { ...called, notice: called.notice || next.notice };
}

export const takeOff = (session: Session, animalId: string): Session =>
  session.saving ? session : { ...session, weighed: session.weighed.filter((entry) => entry.animalId !== animalId) };

/** What an animal weighed last, and what it has gained a day since; a session dated back before that tells no gain. */
export function sinceLast(last: Weighing | null | undefined, kg: number, day: string) {
  if (!last) return 'First weighing';
  const days = daysBetween(last.date, day);
  return `Last ${last.kg} kg · ${fmtDlwg(days > 0 ? (kg - last.kg) / days : null)}`;
}
