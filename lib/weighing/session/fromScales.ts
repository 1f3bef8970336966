import { bareTag, sameTag } from '@/lib/base/compareTags';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import type { ScaleReading } from '@/lib/weighing/scales/scaleLink';
import { heard, isLoaded } from './onScales';
import { add, animalsWith, isWeight, readTag, takeOff, type Session, type TagsRead } from './session';

/** What the scales send to a weigh session: tags, and the weights of whoever stands there. */

/**
 * Whose weight they show. Where tags are read before the scales, it is that of the last one read before this animal stepped
 * on. Where they are read on them, it is the animal's whose tag came in while it stood there; until one does, the last
 * one's before.
 */
export const whoseWeight = (session: Session) =>
  session.tagsRead === 'before' ? session.scales.who : (session.scales.who ?? whoIsNext(session));

/** Who gets the next weight. One whose kilos are being typed needs none: then it's the last one whose tag was sent. */
export function whoIsNext(session: Session) {
  const { animal, kilos, weighed } = session;
  if (!animal || !kilos.text) return animal;
  const sent = lastSent(session);
  return weighed.some(({ animalId }) => animalId === sent?.id) ? null : sent;
}

function lastSent({ sentTag, herd }: Session) {
  const [animal, another] = animalsWith(bareTag(sentTag), herd.animals);
  return animal && !another ? animal : null;
}

/** The farmer says where tags are read. By another answer the weights so far may have gone to the wrong animals. */
export function sayTagsRead(session: Session, tagsRead: TagsRead): Session {
  if (session.tagsRead === tagsRead) return session;
  const notice = session.tagsRead && session.weighed.length ? CHECK : session.notice;
  return { ...session, tagsRead, notice, scales: { ...session.scales, isNamed: false } };
}

const CHECK = 'Check those weighed so far: their weights may be mixed up.';

const counts = ({ started, saving }: Session) => started && !saving;

export function takeTag(was: Session, sentTag: string, at: number): Session {
  const session = { ...was, sentTag };
  const { animal, kilos, scales, tagsRead, weighed } = session;
  // The one that was weighed last may be read again on its way out.
  if (!counts(session) || sameTag(weighed[0]?.tag, sentTag)) return session;
  const isThere = tagsRead === 'on' && isLoaded(scales, at);
  // Once a tag was read on the scales, any other is that of one further behind.
  if (isThere && scales.isNamed && (animal || !scales.weighed)) return session;
  const read = animal && kilos.text ? session : readTag(session, sentTag); // what is being typed stays
  return isThere && !scales.weighed ? { ...read, scales: { ...scales, who: lastSent(session), isNamed: true } } : read;
}

export function takeReading(was: Session, { kg, steady, how }: ScaleReading, at: number): Session {
  const session = { ...was, scales: heard(was.scales, kg, at, was.tagsRead === 'before' ? whoIsNext(was) : null) };
  if (!counts(session) || !session.tagsRead) return session;
  const isSettled = steady && isWeight(kg);
  if (isSettled && how === 'recorded with the tag') return takeRecorded(session, kg);
  return tellWhoWaits(isSettled ? takeSteady(session, kg) : session);
}

function takeSteady(session: Session, kg: number): Session {
  const { animal, kilos, scales } = session;
  const { isNamed } = scales;
  if (!scales.weighed) {
    const who = whoseWeight(session);
    if (!who) return { ...session, unplaced: kg };
    const next = add(session, who, kg);
    return { ...next, scales: { ...next.scales, isNamed } };
  }
  return animal && !kilos.text && !waits(session) ? give(session, animal, kg) : session;
}

/** Gives a weight to the animal whose tag came in with it, and takes it from the last one before, if that had it until then. */
function give(session: Session, animal: AnimalRecord, kg: number): Session {
  const { scales, weighed } = session;
  const other = weighed.find(({ animalId }) => animalId === scales.weighed && animalId !== animal.id);
  if (!other || scales.isNamed) return add(session, animal, kg);
  const notice = `The ${kg} kg is ${animal.tag}'s, and no longer on the list for ${other.tag}.`;
  return { ...add(takeOff(session, other.animalId), animal, kg), notice };
}

/** Whether another one than the selected animal stands on the scales. */
function waits(session: Session) {
  const { animal, scales, tagsRead } = session;
  if (!animal || !scales.most) return false;
  if (!scales.weighed) return whoseWeight(session)?.id !== animal.id;
  return animal.id !== scales.weighed && (tagsRead === 'before' || scales.isNamed);
}

const WAITS = 'This one is weighed once the scales have emptied. Or type its kilos in.';

function tellWhoWaits(session: Session): Session {
  const notice = session.notice === WAITS ? '' : session.notice;
  return { ...session, notice: notice || (waits(session) && !session.kilos.text ? WAITS : '') };
}

/** Such a weight is its tag's animal's, whichever is selected. A weigh head may send it again and again. */
function takeRecorded(session: Session, kg: number): Session {
  const animal = lastSent(session);
  if (!animal) return { ...session, unplaced: kg };
  const isKnown = session.weighed.some((entry) => entry.animalId === animal.id && entry.kg === kg);
  return isKnown && session.animal?.id !== animal.id ? session : give(session, animal, kg);
}
