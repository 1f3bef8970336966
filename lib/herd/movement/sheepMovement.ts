import { readCount } from '@/lib/base/readNumber';
import type { Words } from '@/lib/device/dialogs';
import type { Db } from '@/lib/store/db';
import { animalsHere, recordMovements, type AnimalRecord } from '@/lib/store/herd/animals';
import { headsIn, listFlock, moveFlock, type FlockGroupRecord } from '@/lib/store/herd/flock';
import type { Moved, MovementAnswers } from './movement';

/**
 * Some sheep are counted by head in their group, others stand on the register by their tags. Where more leave than the group
 * counts, the farmer is asked which tagged ones went.
 */

export type SheepHere = { tagged: readonly AnimalRecord[]; flock: readonly FlockGroupRecord[] };

export async function sheepHere(open?: Db): Promise<SheepHere> {
  const [animals, flock] = [await animalsHere(open), await listFlock(open)];
  return { tagged: animals.filter(({ species }) => species === 'sheep'), flock };
}

type Going = Pick<MovementAnswers, 'species' | 'direction' | 'group' | 'heads' | 'tagged'>;

/** What comes off the register when so many sheep leave. Of a group that was never counted nothing can be missing. */
export function sheepGoing({ group, heads, tagged }: Going, here: SheepHere) {
  const said = readCount(heads);
  const picked = new Set(tagged.map(({ id }) => id));
  const counted = headsIn(here.flock, group);
  const byHead = Math.max(0, said - picked.size);
  // Another phone may have told of some of them meanwhile.
  const byTag = here.tagged.filter(({ id }) => picked.has(id));
  const off = counted || here.tagged.length ? Math.min(byHead, counted) + byTag.length : said;
  return { said, counted, byHead, byTag, off };
}

/** Whether the farmer is asked for tags. Once some are picked they can be seen, whatever was changed since. */
export const asksForTags = (going: Going, here: SheepHere) =>
  going.tagged.length > 0 || (here.tagged.length > 0 && readCount(going.heads) > headsIn(here.flock, going.group));

/** The tagged sheep on the farm, those of the group first: a ewe that is culled may still stand among the breeding ewes. */
export function onOffer({ group }: Going, { tagged }: SheepHere) {
  const isOfGroup = ({ groupName }: AnimalRecord) => groupName?.toLowerCase() === group.toLowerCase();
  return [...tagged.filter(isOfGroup), ...tagged.filter((sheep) => !isOfGroup(sheep))];
}

/** Says before the save that more go than come off the register. */
export function shortWarning(going: Going, here: SheepHere): Words | null {
  const { said, counted, byTag, off } = sheepGoing(going, here);
  if (going.species !== 'sheep' || going.direction === 'on' || off >= said) return null;
  const picked = byTag.length ? `, and you picked ${byTag.length} by tag` : '';
  const others = here.tagged.length > byTag.length ? 'have tags or are' : 'are';
  return [
    `${off ? `Only ${off}` : 'None'} of these ${said} come off your register`,
    `It counts ${counted || 'no'} ${going.group.toLowerCase()} by head${picked}. If the others ${others} in another group, go back and say so: else they stay on it.`,
  ];
}

/** What was counted and what has a tag is one save. */
export async function saveSheep(answers: MovementAnswers, db: Db): Promise<Moved> {
  const { direction, place, date, group, breed } = answers;
  const { said, byHead, byTag, off } = sheepGoing(answers, await sheepHere(db));
  const moveCounted = (count: number) => moveFlock({ group, count, direction, place, date, breed }, db);
  if (direction === 'on') {
    await moveCounted(said);
    return { animals: [], sheep: said };
  }
  if (byHead) await moveCounted(byHead);
  const ids = byTag.map(({ id }) => id);
  if (ids.length) await recordMovements(ids, { direction, place, date }, db);
  return { animals: byTag, sheep: off };
}

/** What the farmer is told then: nothing has gone that is still on the register. */
export function sheepSaved({ direction, place, group, heads }: MovementAnswers, { sheep }: Moved) {
  const which = group.toLowerCase();
  if (sheep < readCount(heads)) return `Movement recorded. ${sheep || 'No'} ${which} came off your register.`;
  return `${sheep} ${which} moved ${direction === 'off' ? 'off to' : 'on from'} ${place}.`;
}
