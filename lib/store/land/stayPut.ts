import type { Db } from '@/lib/store/db';
import type { AnimalSpecies } from '@/lib/store/herd/animals';
import { update, updateAll } from '@/lib/store/rows';
import { isOpenStay, type GrazingStay } from './grazing';

/** A stay is kept by its group's key, so it has to follow where stock gets another group and stays put. */

const LEFT = 'left:';

/** The key that a stay goes on under once others have joined its group, and the group's own out of that. */
const leftBy = (key: string) => LEFT + key;
export const withoutLeft = (key: string) => (key.startsWith(LEFT) ? key.slice(LEFT.length) : key);

export const keyOf = (species: AnimalSpecies, groupName: string | null) => `${species}:${groupName ?? ''}`;

/** All that are somewhere now; their keys can be changed. */
async function openStays(db: Db) {
  const stays = (await db.all<GrazingStay>('SELECT * FROM grazing')).filter(isOpenStay);
  const of = (key: string) => stays.filter(({ groupKey }) => groupKey === key);
  const rename = async (from: string, to: string) => {
    const found = of(from);
    if (!found.length) return;
    for (const stay of found) stay.groupKey = to;
    const ids = found.map(({ id }) => id);
    await updateAll(db, 'grazing', ids, { groupKey: to });
    db.changed();
  };
  return { isNone: !stays.length, of, rename };
}

/** Before stock joins a group that has none left: where its last ones were, or still are, the new ones aren't. */
export const leaveToTheLast = async (key: string, db: Db) => (await openStays(db)).rename(key, leftBy(key));

/** Takes those who were sold out of a stay off its head count: the group that it comes to may have more. */
async function countThoseLeft({ id, groupKey, headCount, inOn }: GrazingStay, least: number, db: Db) {
  const [gone] = await db.all<{ count: number }>(
    `SELECT COUNT(DISTINCT animals.id) AS count FROM animals JOIN events ON animalId = animals.id
     WHERE status <> 'on_farm' AND species || ':' || IFNULL(groupName, '') = ?
       AND +type IN ('movement_off', 'death') AND happenedAt >= ?`,
    groupKey,
    inOn,
  );
  if (!headCount || !gone?.count) return;
  await update(db, 'grazing', id, { headCount: Math.min(headCount, Math.max(least, headCount - gone.count)) });
}

/**
 * Before animals get another group. Those who are the last of theirs bring their stay along, unless the group that they
 * join stands elsewhere. The stay's field, day and id remain, so two phones that do the same end alike.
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
    const left = here.filter(({ name, leaving }) => leaving && keyOf(species, name) !== to);
    if (left.length && !here.some(({ name }) => keyOf(species, name) === to)) await stays.rename(to, leftBy(to));
    for (const { name, count, leaving } of left) {
      if (leaving < count || stays.of(to).length) continue;
      const from = keyOf(species, name);
      for (const stay of stays.of(from)) await countThoseLeft(stay, leaving, db);
      await stays.rename(from, to);
    }
  }
}
