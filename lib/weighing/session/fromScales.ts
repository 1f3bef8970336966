import { bareTag, sameTag } from '@/lib/base/compareTags';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import type { ScaleReading } from '@/lib/weighing/scales/scaleLink';
import { hasLeft, heard, isLoaded, mayBeOf, mayHaveGone, wasSilent, woken, type OnScales } from './onScales';
import { add, animalsWith, callNext, isWeight, MOST_CHOICES, nobody, readTag, type Session } from './session';

/**
 * What the scales send to a weigh session, and which animal it is for. Animals come in a row and their tags are read early,
 * late, twice or never. So a weight is added only where it can be but one animal's; else the farmer says whose it is.
 */

const counts = ({ started, saving }: Session) => started && !saving;

export function takeTag(was: Session, sentTag: string, at = was.scales.heardAt): Session {
  const session = counts(was) ? afterSilence(was, at) : was;
  const next = { ...session, sentTag };
  if (!counts(session) || isNoNews(session, sentTag)) return next;
  if (sameTag(session.goneTag, sentTag)) {
    const isWeighed = session.weighed.some(({ tag }) => sameTag(tag, sentTag));
    if (isWeighed && session.animal) return next;
    if (isWeighed) return { ...next, notice: `${sentTag} is weighed. To weigh it again, type its tag.` };
    if (!animalsWith(bareTag(sentTag), session.herd.animals).length) return next;
  }
  if (session.waiting.length || isTaken(session, sentTag)) return { ...next, waiting: [...session.waiting, sentTag] };
  const read = readTag(next, sentTag);
  if (!session.scales.heardAt) return read;
  // One that isn't on the farm was read before, and may still be to come.
  const isNext = session.animal || !session.tag.text.trim();
  const rivals = unweighed(session).filter(({ tag }) => !sameTag(tag, sentTag));
  return { ...(isNext ? read : unsure(read)), rivals };
}

/** Whether the tag was read before, and its animal is still to be weighed, or was and stands there behind the next one's back. */
function isNoNews({ animal, tag, choices, asked, waiting, scales }: Session, sentTag: string) {
  const read = [animal?.tag ?? tag.text, ...waiting, ...(asked ? choices.map((choice) => choice.tag) : [])];
  return (
    read.some((known) => sameTag(known, sentTag)) ||
    ((!!animal || !!tag.text.trim()) && sameTag(scales.last?.tag, sentTag))
  );
}

/** Whether somebody was read or typed who stands on the scales without a weight, or whose kilos are being typed. */
function isTaken({ animal, choices, asked, tag, kilos, scales }: Session, sentTag: string) {
  if (!scales.heardAt) return false;
  if (animal) return scales.last?.animalId !== animal.id && (!!kilos.text || (isLoaded(scales) && !scales.last));
  const isMeant = !asked && choices.some((choice) => sameTag(choice.tag, sentTag));
  return isLoaded(scales) && !scales.last && !isMeant && (choices.length > 0 || !!tag.text.trim());
}

/** Those that were read or typed and have no weight yet, in their order. */
const unweighed = ({ animal, rivals, scales }: Session): AnimalRecord[] => [
  ...rivals,
  ...(animal && animal.id !== scales.last?.animalId ? [animal] : []),
];

/** Whether nothing was read or typed yet of whoever stands on the scales. */
const isUnread = ({ choices, tag, scales }: Session) => !scales.last && !choices.length && !tag.text.trim();

/** Nobody knows whose the next weight is: the farmer is asked. */
const unsure = (session: Session): Session => ({ ...session, scales: { ...session.scales, missed: Infinity } });

const STILL_ON = "The last animal isn't off the scales yet. Let it off, or type the kilos in.";
const WHICH = 'Which one is on the scales?';
const THIS = 'Is it this one on the scales?';

export function takeReading(session: Session, { kg, steady, how }: ScaleReading, at: number): Session {
  const scales = heard(session.scales, kg, at);
  const notice = session.notice === STILL_ON && !scales.last ? '' : session.notice;
  const now = { ...session, scales, notice };
  const next = counts(session) && hasLeft(session.scales, kg, at) ? letOff(now, session.scales, at) : now;
  if (!counts(session) || !steady || !isWeight(kg)) return next;
  if (how === 'recorded with the tag') return takeRecorded(next, kg, at);
  const { animal, rivals, kilos } = next;
  if (!animal) return isUnread(next) ? unsure(next) : { ...next, goneTag: scales.last ? next.goneTag : next.tag.text };
  if (!mayBeOf(scales, animal.id)) return { ...next, notice: STILL_ON };
  if (scales.last || (!rivals.length && !mayHaveGone(next.scales, kg))) return add(next, animal, kg, at);
  return kilos.text ? next : askWhich(next);
}

/** The farmer says which of those that were read stands on the scales. */
function askWhich(session: Session): Session {
  const { waiting, herd } = session;
  const next = waiting.map((tag) => ({ tag, animals: animalsWith(bareTag(tag), herd.animals) }));
  const choices = new Set([...unweighed(session), ...next.flatMap(({ animals }) => animals)]);
  return {
    ...session,
    ...nobody(),
    asked: true,
    choices: [...choices].slice(0, MOST_CHOICES),
    waiting: next.flatMap(({ tag, animals }) => (animals.length ? [] : tag)),
    notice: choices.size > 1 ? WHICH : THIS,
  };
}

/** Text that was typed so long ago, in milliseconds, is no longer being typed. */
const TYPING = 5000;

/** Scales that send nothing when they are empty tell it by their silence. */
function afterSilence(session: Session, at: number) {
  const { scales } = session;
  if (!isLoaded(scales) || !hasLeft(scales, scales.kg, at)) return session;
  return letOff({ ...session, scales: { ...scales, last: null, kg: 0, most: 0 } }, scales, at);
}

/** Whoever stood on the scales has left them. */
function letOff(session: Session, { last, most }: OnScales, at: number): Session {
  const { animal, choices, asked, kilos, tag, scales } = session;
  if (last) {
    const next = { ...session, goneTag: last.tag };
    // It was weighed, and read once more on its way out: the next weight is another's. Kilos that are being typed are its own.
    return last.animalId === animal?.id && !kilos.text ? callNext({ ...next, ...nobody() }) : next;
  }
  // Nobody said which of them it was: the first of them, then. The others needn't miss their weights for that.
  if (asked)
    return callNext({
      ...session,
      ...nobody(),
      notice: '',
      waiting: [...choices.slice(1).map((next) => next.tag), ...session.waiting],
    });
  if (!animal && tag.text.trim() && at - tag.at > TYPING) {
    // It isn't on the farm. Once its weight had settled it has gone for good.
    const next = callNext({ ...session, ...nobody(), goneTag: tag.text });
    return sameTag(tag.text, session.goneTag) ? next : unsure(next);
  }
  return { ...session, scales: { ...scales, missed: Math.max(scales.missed, most) } };
}

/** Such a weight is its tag's animal's, whichever is selected. A weigh head may send it again and again. */
function takeRecorded(session: Session, kg: number, at: number) {
  const [animal, twin] = animalsWith(bareTag(session.sentTag), session.herd.animals);
  if (!animal || twin) return session;
  const isKnown = session.weighed.some((entry) => entry.animalId === animal.id && entry.kg === kg);
  if (session.animal?.id === animal.id) return add(session, animal, kg, at);
  if (isKnown) return session;
  const next = add(session, animal, kg, at);
  return next.animal ? unsure(next) : next; // another one was to come first
}

/** After the link or the app has slept: the selected animal may have been on the scales meanwhile, and gone. */
export function wake(session: Session, at: number, name?: string): Session {
  const { scales, animal } = session;
  const next = { ...session, scales: woken(scales, at, name) };
  const isHeard = scales.sendNought || isLoaded(scales);
  return animal && mayBeOf(scales, animal.id) && isHeard && wasSilent(scales, at) ? unsure(next) : next;
}
