import { bareTag, sameTag } from '@/lib/base/compareTags';
import { daysBetween } from '@/lib/base/days';
import { tagBox, tagInCode, type TagBox } from '@/lib/herd/tags/tagBox';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { fmtDlwg, type Weighing } from '@/lib/store/herd/weighings';
import { EMPTY, type OnScales } from './onScales';

/** The animals on the farm, newest first. */
export type Herd = {
  animals: readonly AnimalRecord[];
  /** False while some are still to come, or the last reading of them failed: one that isn't there may be on the farm. */
  whole: boolean;
};

/** Where each animal's tag is read: as it stands on the scales, or before it steps on. */
export type TagsRead = 'on' | 'before';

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
  /** Those that the typed digits may mean. */
  choices: readonly AnimalRecord[];
  tag: TagBox;
  kilos: TagBox; // the wand may type a tag here too
  /** Whom the kilos were typed for; null if nobody was found by then. */
  kilosOf: AnimalRecord | null;
  notice: string;
  /** The last weight that the scales showed and nobody got; none once another one is on the list. */
  unplaced: number | null;
  /** The box to type in next; a new object each time. */
  wanted: { box: 'tag' | 'kilos' };
  scales: OnScales;
  /** Null until the farmer has said it. */
  tagsRead: TagsRead | null;
  /** The last tag that the scales sent. */
  sentTag: string;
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
  ...nothingSent(),
  tagsRead: null,
  returnDue: false,
  isKept: true,
});

/** Both boxes empty, for the next animal. */
const nobody = () => ({
  animal: null,
  choices: [],
  tag: tagBox(''),
  kilos: tagBox(''),
  kilosOf: null,
  wanted: { box: 'tag' as const },
});

/** The same with nothing heard from the scales either. */
const nothingSent = () => ({ ...nobody(), notice: '', unplaced: null, scales: EMPTY, sentTag: '' });

export const begin = (session: Session): Session => ({ ...session, ...nothingSent(), started: true });

/** Back to the first questions, with nothing weighed. */
export const endSession = (session: Session): Session => ({
  ...begin(session),
  started: false,
  saving: false,
  weighed: [],
});

/** The next weight is this animal's. Kilos that were typed for another are neither its own nor lost without a word. */
export function select(session: Session, animal: AnimalRecord): Session {
  const { kilos, kilosOf, scales } = session;
  const isOthers = !!kilos.text && !!kilosOf && kilosOf.id !== animal.id;
  return {
    ...session,
    animal,
    choices: [],
    tag: tagBox(animal.tag),
    kilos: isOthers ? tagBox('') : kilos,
    kilosOf: null,
    scales: { ...scales, isNamed: scales.isNamed || !scales.weighed },
    notice: isOthers ? `The ${kilos.text} kg of ${kilosOf.tag} isn't on the list.` : '',
    wanted: { box: 'kilos' as const },
  };
}

const MOST_CHOICES = 8;

/** Looks for the animal with this tag, or with a tag that ends in these digits. */
export function find(session: Session, text: string): Session {
  const key = bareTag(tagInCode(text));
  const found = animalsWith(key, session.herd.animals);
  if (found[0] && found.length === 1) return select(session, found[0]);
  const notice = found.length ? `${found.length} end in ${key} — which one?` : key && notFound(session, text);
  return { ...session, animal: null, choices: found.slice(0, MOST_CHOICES), notice };
}

export function animalsWith(key: string, animals: readonly AnimalRecord[]) {
  if (!key) return []; // nor those without a tag
  const same = animals.filter(({ tag }) => bareTag(tag) === key);
  if (same.length || !/^\d{3,7}$/.test(key)) return same;
  return animals.filter(({ tag }) => bareTag(tag).endsWith(key));
}

const notFound = ({ herd }: Session, text: string) =>
  herd.whole
    ? `${text.trim()} isn't on your farm`
    : `${text.trim()} isn't found yet: not all your animals have loaded. Try again in a minute.`;

/** A tag that was read, not typed. A reader may read the same one again and again. */
export const readTag = (session: Session, tag: string): Session =>
  session.animal && sameTag(session.animal.tag, tag) ? session : find({ ...session, tag: tagBox(tag) }, tag);

export const isWeight = (kg: number | null) => kg !== null && kg > 0 && kg <= 2000;

/** Puts the weight of whoever stands on the scales on the list; one that the animal had there goes. */
export function add(session: Session, { id: animalId, tag }: AnimalRecord, kg: number): Session {
  if (session.saving) return session;
  const others = session.weighed.filter((entry) => entry.animalId !== animalId);
  const isAgain = others.length < session.weighed.length;
  return {
    ...session,
    ...(session.animal?.id === animalId && nobody()),
    weighed: [{ animalId, tag, kg }, ...others],
    unplaced: null,
    notice: isAgain ? `${tag} weighed again — the new weight replaces the first.` : '',
    scales: { ...session.scales, isNamed: true, weighed: animalId },
  };
}

export const takeOff = (session: Session, animalId: string): Session =>
  session.saving ? session : { ...session, weighed: session.weighed.filter((entry) => entry.animalId !== animalId) };

/** What an animal weighed last, and what it has gained a day since; a session dated back before that tells no gain. */
export function sinceLast(last: Weighing | null | undefined, kg: number, day: string) {
  if (!last) return 'First weighing';
  const days = daysBetween(last.date, day);
  return `Last ${last.kg} kg · ${fmtDlwg(days > 0 ? (kg - last.kg) / days : null)}`;
}
