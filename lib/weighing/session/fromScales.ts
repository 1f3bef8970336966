import { sameTag } from '@/lib/base/compareTags';
import type { ScaleReading } from '@/lib/weighing/scales/scaleLink';
import { heard, isLoaded } from './onScales';
import { add, isWeight, lastSent, nextOn, readTag, takeOff, whoStands, type Session } from './session';

/** What the scales send to a weigh session: tags, and the weights of whoever stands there. */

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

const WAITS = 'This one is weighed once the scales have emptied. Or type its kilos in.';

export function takeReading(was: Session, { kg, steady, how }: ScaleReading, at: number): Session {
  const scales = heard(was.scales, kg, at, was.tagsRead === 'before' ? nextOn(was) : null);
  const hasLeft = scales.most < was.scales.most;
  const session = { ...was, scales, notice: hasLeft && was.notice === WAITS ? '' : was.notice };
  if (!counts(session) || !session.tagsRead || !steady || !isWeight(kg)) return session;
  return how === 'recorded with the tag' ? takeRecorded(session, kg) : takeSteady(session, kg);
}

function takeSteady(session: Session, kg: number): Session {
  const { animal, notice, scales, tagsRead, weighed } = session;
  const { isNamed } = scales;
  if (!scales.weighed || animal?.id === scales.weighed) {
    const who = scales.weighed ? animal : whoStands(session);
    if (!who) return { ...session, unplaced: kg };
    const next = add(session, who, kg);
    return { ...next, scales: { ...next.scales, isNamed } };
  }
  if (!animal) return session;
  if (tagsRead === 'before' || isNamed) return { ...session, notice: notice || WAITS };
  // It was given to the last one before, and now the tag of the one that stands there has come in.
  const other = weighed.find(({ animalId }) => animalId === scales.weighed);
  const next = add(takeOff(session, scales.weighed), animal, kg);
  if (!other) return next;
  return { ...next, notice: `The ${kg} kg is ${animal.tag}'s, and no longer on the list for ${other.tag}.` };
}

/** Such a weight is its tag's animal's, whichever is selected. A weigh head may send it again and again. */
function takeRecorded(session: Session, kg: number): Session {
  const animal = lastSent(session);
  if (!animal) return { ...session, unplaced: kg };
  const isKnown = session.weighed.some((entry) => entry.animalId === animal.id && entry.kg === kg);
  return isKnown && session.animal?.id !== animal.id ? session : add(session, animal, kg);
}
