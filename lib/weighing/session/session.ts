import { bareTag, sameTag } from '@/lib/base/compareTags';
import { daysBetween } from '@/lib/base/days';
import { tagBox, tagInCode, type TagBox } from '@/lib/herd/tags/tagBox';
import { tagsFromWand } from '@/lib/herd/tags/wand';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { fmtDlwg, type Weighing } from '@/lib/store/herd/weighings';
import { added, EMPTY, isLoaded, type Known, type OnScales } from './onScales';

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
  /** Tags of those that were next before it, and may be on the scales in its place. */
  before: readonly string[];
  /** Tags that the scales sent of those that come after it, in their order. */
  waiting: readonly string[];
  /** Those that the typed digits may mean; or, once the farmer is `asked`, who may stand on the scales. */
  choices: readonly AnimalRecord[];
  asked: boolean;
  tag: TagBox;
  kilos: TagBox; // the wand may type a tag here too
  /** Whom the kilos were typed for; null if nobody was found by then. */
  kilosOf: AnimalRecord | null;
  notice: string;
  /** The box to type in next; a new object each time. */
  wanted: { box: 'tag' | 'kilos' };
  scales: OnScales;
  /** The last tag that the scales sent. */
  sentTag: string;
  /** It was read behind an animal that stood on the scales: so may the next one be. */
  readsBehind: boolean;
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
  waiting: [],
  notice: '',
  scales: EMPTY,
  sentTag: '',
  readsBehind: false,
  returnDue: false,
  isKept: true,
});

/** Both boxes empty, for the next animal. */
export const nobody = () => ({
  animal: null,
  before: [],
  choices: [],
  asked: false,
  tag: tagBox(''),
  kilos: tagBox(''),
  kilosOf: null,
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

/** The next weight is this animal's. Kilos that were typed for another are neither its own nor lost without a word. */
export function select(session: Session, animal: AnimalRecord): Session {
  const { kilos, kilosOf } = session;
  const isOthers = !!kilos.text && !!kilosOf && kilosOf.id !== animal.id;
  return {
    ...giveTurn(session, animal),
    animal,
    choices: [],
    asked: false,
    tag: tagBox(animal.tag),
    kilos: isOthers ? tagBox('') : kilos,
    kilosOf: null,
    notice: isOthers ? `The ${kilos.text} kg of ${kilosOf.tag} isn't on the list.` : '',
    wanted: { box: 'kilos' as const },
  };
}

/** The selected animal, or one that was read and isn't on the farm. */
export const whoseTurn = ({ animal, tag }: Session): Known | null => animal ?? strangerIn(tag.text);

const strangerIn = (text: string) => tagsFromWand(text).map((tag) => ({ id: '', tag }))[0] ?? null;

/** Whoever was read before this one may stand on the scales in its place, unless it is clear who does. */
function giveTurn(session: Session, one: Known): Session {
  const { asked, before, waiting, scales } = putBack(session);
  const all = [...before, ...waiting];
  const isOne = (tag?: string) => sameTag(tag, one.tag);
  const others = all.filter((tag) => !isOne(tag));
  const turn = all.some(isOne) ? all.findIndex(isOne) : all.length;
  const next = { ...session, before: others.slice(0, turn), waiting: others.slice(turn) };
  // It was weighed and is put right: all the others come after it.
  if (isOne(scales.who?.tag) && scales.settled) return { ...next, before: [], waiting: others };
  const isThere = isLoaded(scales) && !scales.who && (asked || before.every(isOne));
  return isThere ? { ...next, scales: { ...scales, who: one, settled: false, missed: 0 } } : next;
}

/** Another is typed or read: whose turn it was may stand on the scales all the same. */
export function putBack(session: Session, one: Known | null = session.animal): Session {
  const { before, scales } = session;
  return one ? { ...session, animal: null, before: scales.heardAt ? [...before, one.tag] : [] } : session;
}

/** Nobody knows whose the next weight is: the farmer is asked. */
export const unsure = (session: Session): Session => ({
  ...session,
  scales: { ...session.scales, missed: Infinity },
});

export const MOST_CHOICES = 8;

/** Looks for the animal with this tag, or with a tag that ends in these digits. */
export function find(session: Session, text: string): Session {
  const key = bareTag(tagInCode(text));
  const found = animalsWith(key, session.herd.animals);
  if (found[0] && found.length === 1) return select(session, found[0]);
  const notice = found.length ? `${found.length} end in ${key} — which one?` : key && notFound(session, text);
  const stranger = found.length ? null : strangerIn(text);
  const next = stranger ? giveTurn(session, stranger) : putBack(session);
  return { ...next, animal: null, asked: false, choices: found.slice(0, MOST_CHOICES), notice };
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
  session.animal && sameTag(session.animal.tag, tag)
    ? session
    : find({ ...putBack(session, whoseTurn(session)), tag: tagBox(tag) }, tag);

/** The first of those whose tags wait is next. Whether it stands on the scales nobody has said. */
export function callNext(session: Session): Session {
  const [tag] = session.waiting;
  const next = { ...session, ...nobody() };
  return tag ? { ...find({ ...next, tag: tagBox(tag) }, tag), scales: session.scales } : next;
}

/** The farmer says that the selected animal isn't the one on the scales, but the next. The last one has to leave all the same. */
export function passOver(session: Session): Session {
  const { animal, waiting, scales } = session;
  const who = scales.who?.id === animal?.id ? null : scales.who;
  return waiting[0] ? readTag({ ...session, ...nobody(), scales: { ...scales, who } }, waiting[0]) : session;
}

export const isWeight = (kg: number | null) => kg !== null && kg > 0 && kg <= 2000;

/** Puts a weight on the list; one that the animal had there goes. */
export function add(session: Session, animal: AnimalRecord, kg: number, at: number): Session {
  if (session.saving) return session;
  const { id: animalId, tag } = animal;
  const others = session.weighed.filter((entry) => entry.animalId !== animalId);
  const isAgain = others.length < session.weighed.length;
  const notice = isAgain ? `${tag} weighed again — the new weight replaces the first.` : '';
  const scales = added(session.scales, animal, kg, at);
  const next = callNext({ ...session, weighed: [{ animalId, tag, kg }, ...others], notice, scales });
  return { ...next, notice: next.notice || notice };
}

export const takeOff = (session: Session, animalId: string): Session =>
  session.saving ? session : { ...session, weighed: session.weighed.filter((entry) => entry.animalId !== animalId) };

/** What an animal weighed last, and what it has gained a day since; a session dated back before that tells no gain. */
export function sinceLast(last: Weighing | null | undefined, kg: number, day: string) {
  if (!last) return 'First weighing';
  const days = daysBetween(last.date, day);
  return `Last ${last.kg} kg · ${fmtDlwg(days > 0 ? (kg - last.kg) / days : null)}`;
}
