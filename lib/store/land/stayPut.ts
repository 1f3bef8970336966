import type { Db } from '@/lib/store/db';
import type { AnimalSpecies } from '@/lib/store/herd/animals';
import { updateAll } from '@/lib/store/rows';
import { isOpenStay, storedStays, type GrazingStay } from './grazing';

/** A stay is kept by its group's key, so it has to follow where stock gets another group and stays put. */

const LEFT = 'left:';

/** The key that a stay goes on under once others have joined its group, and the group's own out of that. */
const leftBy = (key: string) => LEFT + key;
export const withoutLeft = (key: string) => (key.startsWith(LEFT) ? key.slice(LEFT.length) : key);

export const keyOf = (species: AnimalSpecies, groupName: string | null) => `${species}:${groupName ?? ''}`;

/** All that are somewhere now, by their groups: the newest first. */
async function openStays(db: Db) {
  const stays = (await storedStays(db)).filter(isOpenStay);
  const of = (key: string) => stays.filter(({ groupKey }) => groupKey === key);
  const change = async (key: string, to: Partial<GrazingStay>) => {
    const found = of(key);
    if (!found.length) return;
    for (const stay of found) Object.assign(stay, to);
    const ids = found.map(({ id }) => id);
    await updateAll(db, 'grazing', ids, to);
    db.changed();
  };
  return { isNone: !stays.length, of, change };
}

/** Before stock joins a group that has none left: where its last ones were, or still are, the new ones aren't. */
export const leaveToTheLast = async (key: string, db: Db) =>
  (await openStays(db)).change(key, { groupKey: leftBy(key) });

/** How many are left of those who went in: the group that their stay comes to may have more. */
async function headLeft({ groupKey, headCount, inOn }: GrazingStay, least: number, db: Db) {
  const [gone] = await db.all<{ count: number }>(
    `SELECT COUNT(DISTINCT animals.id) AS count FROM animals JOIN events ON animalId = animals.id
     WHERE status <> 'on_farm' AND species || ':' || IFNULL(groupName, '') = ?
       AND +type IN ('movement_off', 'death') AND happenedAt >= ?`,
    groupKey,
    inOn,
  );
  return headCount && Math.min(headCount, Math.max(least, headCount - (gone?.count ?? 0)));
}

/** How many are there once others join them; null for all of a group, where all of it was. */
const headWith = ({ headCount }: GrazingStay, all: number, joining: number) =>
  headCount !== null && headCount < all ? headCount + joining : null;

/**
 * Before animals get another group. Those who are the last of theirs bring their stay along, unless the group that they
 * join stands elsewhere; where it stands in the same field, they are counted there from the first on. The stays' fields and
 * ids remain, so two phones that do the same end alike.
 */
export async function stayPut(ids: readonly string[], groupName: string | null, db: Db) {
  const stays = await openStays(db);
  if (stays.isNone) return;
  const groups = await db.all<{ species: AnimalSpecies; name: string; count: number; leaving: number }>(
    `SELECT species, IFNULL(groupName, '') AS name, COUNT(*) AS count,
       SUM(id IN (SELECT value FROM json_each(?))) AS leaving
     FROM animals WHERE status = 'on_farm' GROUP BY species, name ORDER BY species, name`,
    JSON.stringify(ids),
  );
  for (const species of ['cattle', 'sheep'] as const) {
    const to = keyOf(species, groupName);
    const here = groups.filter((group) => group.species === species);
    const joined = here.find(({ name }) => keyOf(species, name) === to);
    const left = here.filter((group) => group.leaving && group !== joined);
    if (left.length && !joined) await stays.change(to, { groupKey: leftBy(to) });
    for (const { name, count, leaving } of left) {
      const from = keyOf(species, name);
      const [own] = stays.of(from);
      const [theirs] = stays.of(to);
      if (!own || (theirs && theirs.fieldId !== own.fieldId)) continue;
      if (theirs) await stays.change(to, { headCount: headWith(theirs, joined?.count ?? 0, leaving) });
      if (leaving < count) continue;
      const headCount = theirs ? theirs.headCount : await headLeft(own, leaving, db);
      const inOn = theirs && theirs.inOn < own.inOn ? theirs.inOn : own.inOn;
      await stays.change(to, { inOn });
      await stays.change(from, { groupKey: to, headCount, inOn });
    }
  }
}
