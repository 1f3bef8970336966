import { tagKey, tagKeyOf } from '@/lib/base/compareTags';
import { isWholeTag } from '@/lib/base/tags';
import type { Db } from '@/lib/store/db';
import { update } from '@/lib/store/rows';
import { animalLabel, getAnimal, type AnimalRecord } from './animals';

/** What an animal's birth says in its history. */
export const bornOf = (damTag: string | null) => `Born — dam ${damTag ?? ''}`;

/**
 * Once an animal has another tag, or its mother's is another: its history, the medicine book and the reports called it by
 * the wrong one, and so did its own calves. They all follow.
 */
export async function followName(db: Db, was: AnimalRecord) {
  const { id } = was;
  const is = (await getAnimal(id, db))!;
  await db.run(
    `UPDATE events SET details = ? WHERE animalId = ? AND +type = 'birth' AND details = ?`,
    bornOf(is.damTag),
    id,
    bornOf(was.damTag),
  );
  const [wrong, right] = [animalLabel(was), animalLabel(is)];
  if (wrong === right) return;
  for (const table of ['treatments', 'reports', 'breeding'])
    await db.run(`UPDATE ${table} SET animalTag = ? WHERE animalId = ?`, right, id);
  // A part of a tag, as 41, may stand there for something else: the kilos of a weighing.
  if (!was.tag || isWholeTag(was.tag))
    await db.run(
      'UPDATE events SET details = REPLACE(details, ?, ?) WHERE animalId = ? OR id = ?',
      wrong,
      right,
      id,
      `import-${id}`, // the line that says so of one that came is the farm's
    );
  if (!isWholeTag(was.tag) || !isWholeTag(is.tag)) return;
  const calves = await db.all<AnimalRecord>(
    `SELECT * FROM animals WHERE ${tagKeyOf('damTag')} = ? AND dob > ?`, // those before her time had another mother
    tagKey(was.tag),
    was.dob ?? '',
  );
  for (const calf of calves) {
    await update(db, 'animals', calf.id, { damTag: is.tag });
    await followName(db, calf);
  }
}
