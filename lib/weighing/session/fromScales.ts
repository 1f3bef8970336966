import { bareTag, sameTag } from '@/lib/base/compareTags';
import type { ScaleReading } from '@/lib/weighing/scales/scaleLink';
import {
  emptied,
  hasLeft,
  heard,
  isLoaded,
  mayHaveGone,
  wasSilent,
  woken,
  type Known,
  type OnScales,
} from './onScales';
import {
  add,
  animalsWith,
  callNext,
  isWeight,
  MOST_CHOICES,
  whoseTurn,
  nobody,
  readTag,
  select,
  unsure,
  type Session,
} from './session';

/**
 * What the scales send to a weigh session, and which animal it is for. Animals come in a row and their tags are read early,
 * late, twice or never. So they queue: one has its turn, others wait behind it in the order in which they were read. A
 * weight is added where it is clear that whoever has the turn stands on the scales. Else the farmer is asked who does, and
 * until he has said it no weight is added.
 */

const counts = ({ started, saving }: Session) => started && !saving;

const isSame = (one: Known | null, other: Known | null) => sameTag(one?.tag, other?.tag);

export function takeTag(was: Session, sentTag: string): Session {
  const session = { ...was, sentTag };
  const { scales, before, waiting, weighed, choices, asked } = session;
  const next = whoseTurn(session);
  const isSent = (tag?: string) => sameTag(tag, sentTag);
  if (!counts(session) || [next?.tag, scales.who?.tag, ...before, ...waiting].some(isSent)) return session;
  if (weighed.some(({ tag }) => isSent(tag)))
    return next ? session : { ...session, notice: `${sentTag} is weighed. To weigh it again, type its tag.` };
  if (asked) return askWhich(session, sentTag); // it may be this one, too

  const readsBehind = !!scales.who;
  const isTaken = isLoaded(scales) && (next || choices.length);
  if (isTaken || waiting.length) return { ...session, readsBehind, waiting: [...waiting, sentTag] };
  const read = { ...readTag(session, sentTag), readsBehind };
  // Nobody was read of who stands there. It is this one, unless the reader stands behind the scales.
  return session.readsBehind && isLoaded(scales) && !scales.who ? unsure({ ...read, scales }) : read;
}

const STILL_ON = "The last animal isn't off the scales yet. Let it off, or type the kilos in.";
const WHICH = 'Which one is on the scales?';
const THIS = 'Is it this one on the scales?';

export function takeReading(was: Session, { kg, steady, how }: ScaleReading, at: number): Session {
  const heardNow = { ...was, scales: heard(was.scales, kg, at) };
  if (!counts(was)) return heardNow;
  const session = stepOn(hasLeft(was.scales, kg, at) ? letOff(heardNow, was.scales) : heardNow);
  if (!steady || !isWeight(kg)) return session;
  if (how === 'recorded with the tag') return takeRecorded(session, kg, at);
  return takeSettled({ ...session, scales: { ...session.scales, settled: true } }, kg, at);
}

/** Where it is clear who comes next, that one stands on the scales now. */
function stepOn(session: Session): Session {
  const { scales } = session;
  if (!isLoaded(scales) || scales.who || scales.missed || session.before.length) return session;
  return { ...session, scales: { ...scales, who: whoseTurn(session) } };
}

function takeSettled(session: Session, kg: number, at: number): Session {
  const { animal, before, scales, kilos } = session;
  const next = whoseTurn(session);
  if (!next) return session;
  if (scales.who && !isSame(scales.who, next)) return animal ? { ...session, notice: STILL_ON } : session;
  if (scales.who || (!before.length && !mayHaveGone(scales, kg)))
    return animal ? add(session, animal, kg, at) : session;
  return kilos.text ? session : askWhich(session, next.tag);
}

/** The farmer says which of those that were read stands on the scales. */
function askWhich(session: Session, next: string): Session {
  const before = [...session.before, next, ...session.waiting];
  const choices = before.flatMap((tag) => animalsWith(bareTag(tag), session.herd.animals)).slice(0, MOST_CHOICES);
  if (!choices.length) return session;
  const notice = choices.length > 1 ? WHICH : THIS;
  return { ...session, ...nobody(), before, waiting: [], choices, asked: true, notice };
}

/** Scales that send nothing when they are empty tell it by their silence. */
export function passTime(session: Session, at: number): Session {
  const { scales } = session;
  if (!hasLeft(scales, scales.most, at)) return session;
  const next = { ...session, scales: emptied(scales) };
  return counts(session) ? letOff(next, scales) : next;
}

/** Whoever stood on the scales has left them. */
function letOff(was: Session, { who, settled, most, missed }: OnScales): Session {
  const session = was.notice === STILL_ON ? { ...was, notice: '' } : was;
  const { asked, before, waiting, kilos, scales } = session;
  // Nobody said which of them it was: they are asked about again.
  if (asked) return unsure(callNext({ ...session, notice: '', waiting: [...before, ...waiting] }));
  if (who && !isSame(who, whoseTurn(session)))
    return { ...session, before: before.filter((tag) => !sameTag(tag, who.tag)) };
  if (who && settled) return kilos.text ? session : callNext(session);
  return { ...session, scales: { ...scales, missed: settled ? Infinity : Math.max(missed, most) } };
}

/** Such a weight is its tag's animal's, whichever is selected. A weigh head may send it again and again. */
function takeRecorded(session: Session, kg: number, at: number) {
  const [animal, twin] = animalsWith(bareTag(session.sentTag), session.herd.animals);
  if (!animal || twin) return session;
  const isKnown = session.weighed.some((entry) => entry.animalId === animal.id && entry.kg === kg);
  return isKnown && session.animal?.id !== animal.id ? session : add(select(session, animal), animal, kg, at);
}

/** After the link or the app has slept: whoever was next may have been on the scales meanwhile, and gone. */
export function wake(session: Session, at: number, name?: string): Session {
  const next = { ...session, scales: woken(session.scales, at, name) };
  const wasTaken = whoseTurn(session) || isLoaded(session.scales);
  return wasTaken && wasSilent(session.scales, at) && !next.scales.who ? unsure(next) : next;
}
