import { groupBy } from '@/lib/base/groupBy';
import type { Db } from '@/lib/store/db';
import type { AnimalStatus } from './animals';
import type { AnimalEvent } from './events';

/**
 * Where an animal is follows from its comings and goings: the latest day decides, and a dead one stays dead. What a list
 * of the cattle register said holds only until somebody says more.
 */

/** The deaths and moves of animals in the order in which they were written down. */
export const comingsAndGoings = (animalIds: readonly string[], db: Db) =>
  db.all<AnimalEvent>(
    `SELECT * FROM events WHERE animalId IN (SELECT value FROM json_each(?))
       AND +type IN ('death', 'movement_off', 'movement_on') ORDER BY createdAt, rowid`,
    JSON.stringify(animalIds),
  );

/** Whether a list took the animal off: the event's day is then only that on which the list was read. */
export const isByList = ({ details }: Pick<AnimalEvent, 'details'>) =>
  /^(Died|Moved off) — no longer on the \S+ herd export$/.test(details);

/** Where its comings and goings leave an animal that has any. */
export function statusAfter(events: readonly AnimalEvent[]): AnimalStatus {
  if (events.some(({ type }) => type === 'death')) return 'dead';
  const told = events.filter((event) => event === events.at(-1) || !isByList(event));
  const latest = told.reduce((one, other) => (other.happenedAt < one.happenedAt ? one : other));
  return latest.type === 'movement_off' ? 'moved_off' : 'on_farm';
}

/** Sets where the animals are, whatever was written down or taken back of them on any phone. Says how many that changed. */
export async function settle(animalIds: readonly string[], db: Db) {
  const events = groupBy(await comingsAndGoings(animalIds, db), ({ animalId }) => animalId);
  let changed = 0;
  for (const [status, animals] of groupBy([...events], ([, theirs]) => statusAfter(theirs)))
    changed += await db.run(
      'UPDATE animals SET status = ?1 WHERE status <> ?1 AND id IN (SELECT value FROM json_each(?2))',
      status,
      JSON.stringify(animals.map(([id]) => id)),
    );
  return changed;
}
