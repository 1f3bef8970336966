import { bareTag } from '@/lib/base/compareTags';
import type { ScaleReading } from '@/lib/weighing/scales/scaleLink';
import { heard, mayBeOf, type OnScales } from './onScales';
import { add, animalsWith, isWeight, nobody, readTag, type Session } from './session';

/** What the scales send to a weigh session, and which animal it is for. */

const counts = ({ started, saving }: Session) => started && !saving;

export function takeTag(session: Session, sentTag: string): Session {
  const next = { ...session, sentTag };
  return counts(session) ? readTag(next, sentTag) : next;
}

const STILL_ON = "The last animal isn't off the scales yet. Let it off, or type the kilos in.";

export function takeReading(session: Session, { kg, steady, how }: ScaleReading, at: number): Session {
  const scales = heard(session.scales, kg, at);
  const notice = session.notice === STILL_ON && !scales.last ? '' : session.notice;
  const next = { ...session, scales, notice, ...(hasLeft(session, scales) && nobody()) };
  if (!counts(session) || !steady || !isWeight(kg)) return next;
  if (how === 'recorded with the tag') return takeRecorded(next, kg, at);
  const { animal } = next;
  if (!animal) return next;
  return mayBeOf(scales, animal.id) ? add(next, animal, kg, at) : { ...next, notice: STILL_ON };
}

/**
 * The selected animal was weighed and has gone: its tag was read once more on the way out. The next weight is another's.
 * Kilos that are being typed are still for it.
 */
const hasLeft = ({ scales: { last }, animal, kilos }: Session, scales: OnScales) =>
  last && !scales.last && last.animalId === animal?.id && !kilos.text;

/** Such a weight is its tag's animal's, whichever is selected. A weigh head may send it again and again. */
function takeRecorded(session: Session, kg: number, at: number) {
  const [animal, twin] = animalsWith(bareTag(session.sentTag), session.herd.animals);
  if (!animal || twin) return session;
  const isKnown = session.weighed.some((entry) => entry.animalId === animal.id && entry.kg === kg);
  return isKnown && session.animal?.id !== animal.id ? session : add(session, animal, kg, at);
}
