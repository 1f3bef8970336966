import { sameTag } from '@/lib/base/compareTags';
import { heard, mayBeOf } from './onScales';
import type { ScaleReading } from './scaleLink';
import { add, isWeight, select, unknown, type Session } from './session';

/** What the scales send to a weigh session, and which animal it is for. */

const counts = ({ started, saving }: Session) => started && !saving;

const animalSent = ({ herd, sentTag }: Session) => herd.animals.find(({ tag }) => tag && sameTag(tag, sentTag));

export function takeTag(session: Session, sentTag: string): Session {
  const next = { ...session, sentTag };
  if (!counts(session)) return next;
  const animal = animalSent(next);
  return animal ? select(next, animal) : { ...next, notice: unknown(session, sentTag) };
}

const STILL_ON = "The last animal isn't off the scales yet. Let it off, or type the kilos in.";

export function takeReading(session: Session, { kg, steady, how }: ScaleReading, at: number): Session {
  const scales = heard(session.scales, kg, at);
  const notice = session.notice === STILL_ON && !scales.last ? '' : session.notice;
  const next = { ...session, scales, notice };
  if (!counts(session) || !steady || !isWeight(kg)) return next;
  if (how === 'recorded with the tag') return takeRecorded(next, kg, at);
  const { animal } = next;
  if (!animal) return next;
  return mayBeOf(scales, animal.id) ? add(next, animal, kg, at) : { ...next, notice: STILL_ON };
}

/** Such a weight is its tag's animal's, whichever is selected. A weigh head may send it again and again. */
function takeRecorded(session: Session, kg: number, at: number) {
  const animal = animalSent(session);
  if (!animal) return session;
  const isKnown = session.weighed.some((entry) => entry.animalId === animal.id && entry.kg === kg);
  return isKnown && session.animal?.id !== animal.id ? session : add(session, animal, kg, at);
}
