import { tagKey, tagKeyOf } from '@/lib/base/compareTags';
import { addDays, isDay, todayIso } from '@/lib/base/days';
import { isWholeTag } from '@/lib/base/tags';
import { save, selectOne, type Db } from '@/lib/store/db';
import { id, nowIso } from '@/lib/store/ids';
import { forgetRow, insert, replace, update, updateAll } from '@/lib/store/rows';
import { getAnimal, setAnimalGroup, type AnimalRecord } from './animals';
import { animalEvents, newEvent, type AnimalEvent } from './events';
import { bornOf, followName } from './followName';
import { groupRules } from './groupRules';
import { nextGroup } from './nextGroup';
import { idsFromTags } from './tagIds';

/** Births, and what follows from them for the mother. */

export type NewBirth = Pick<AnimalRecord, 'species' | 'sex' | 'dob'> & {
  calfTag: string;
  damTag: string;
  dob: string;
  breed?: string | null;
};

/**
 * Records a birth. The calf's mother becomes a cow of the breeding herd, if she wasn't one. With its whole tag it is the
 * same calf on another phone that records it, too, or has it from a list.
 */
export const recordBirth = ({ calfTag, damTag, species, sex, dob, breed }: NewBirth, open?: Db) =>
  save(async (db) => {
    const key = tagKey(calfTag);
    const calf: AnimalRecord = {
      id: isWholeTag(calfTag) ? (await idsFromTags([key], db))(key) : id(),
      tag: calfTag,
      species,
      sex,
      dob,
      breed: breed || null,
      damTag,
      status: 'on_farm',
      passportAppliedAt: null,
      createdAt: nowIso(),
      groupName: null,
      maleType: null,
      femaleType: species === 'cattle' && sex === 'female' ? 'heifer' : null,
      arrivedOn: null,
      cameAssured: null,
      purchasePrice: null,
    };
    await insert(db, 'animals', calf);
    const event = newEvent({ animalId: calf.id, type: 'birth', happenedAt: dob, details: bornOf(damTag) });
    await replace(db, 'events', { ...event, id: `birth-${calf.id}` });
    if (species === 'cattle') await markCalved(db, damTag, dob);
    return calf;
  }, open);

/** What a cow's history says of a calving that changed her. */
const CALVED = / calved( — now a cow)?(, moved into Breeding)?$/;
/** Begins that line's id where nobody had said whether she was a cow or a heifer. */
const UNMARKED = 'unmarked-';

async function markCalved(db: Db, damTag: string, day: string) {
  if (!tagKey(damTag)) return;
  const dam = await selectOne<AnimalRecord>(
    db,
    `SELECT * FROM animals
     WHERE ${tagKeyOf('tag')} = ? AND species = 'cattle' AND status = 'on_farm' AND sex IS NOT 'male'`,
    tagKey(damTag),
  );
  if (!dam || (dam.femaleType === 'cow' && dam.groupName === 'Breeding')) return;
  await update(db, 'animals', dam.id, { sex: 'female', femaleType: 'cow', groupName: 'Breeding' });
  const nowCow = dam.femaleType === 'heifer' ? ' — now a cow' : '';
  const moved = dam.groupName === 'Breeding' ? '' : ', moved into Breeding';
  const line = newEvent({
    animalId: dam.id,
    type: 'note',
    happenedAt: day,
    details: `${dam.tag} calved${nowCow}${moved}`,
  });
  await insert(db, 'events', { ...line, id: dam.femaleType ? line.id : UNMARKED + line.id });
}

/** Those lines of one day: two phones may each have written one. */
async function calvedLines(db: Db, damTag: string | null, day: string) {
  if (!tagKey(damTag)) return [];
  const lines = await db.all<AnimalEvent>(
    `SELECT events.* FROM events JOIN animals ON animals.id = animalId
     WHERE ${tagKeyOf('tag')} = ? AND +type = 'note' AND happenedAt = ? AND INSTR(details, tag || ' calved') = 1`,
    tagKey(damTag),
    day,
  );
  return lines.filter(({ details }) => CALVED.test(details));
}

/** The days on which a cow had the calves that name her, the first one first. */
async function calvings(db: Db, damTag: string | null) {
  const calves = await db.all<{ dob: string }>(
    `SELECT dob FROM animals WHERE ${tagKeyOf('damTag')} = ? AND species = 'cattle' AND date(dob) = dob ORDER BY dob`,
    tagKey(damTag),
  );
  return calves.map(({ dob }) => dob);
}

/** One calving may be down under two days, each from another phone. */
const DAYS_APART = 30;

/**
 * Takes back what `markCalved` made of a cow whose calf of that day isn't hers. A twin, or a calf that she had since, would
 * have made the same of her, and any calf a cow of a heifer; without one she is what she was, in the group of her age. What
 * the farmer said since stays.
 */
async function markNotCalved(db: Db, damTag: string | null, day: string) {
  const lines = await calvedLines(db, damTag, day);
  if (!lines.length) return;
  const ids = lines.map(({ id }) => id);
  const [, wasHeifer, wasMoved] = CALVED.exec(lines[0]!.details)!;
  const other = (await calvings(db, damTag)).find((born) => wasHeifer || born > addDays(day, -DAYS_APART));
  if (other) {
    await updateAll(db, 'events', ids, { happenedAt: other });
    return;
  }
  for (const id of ids) await forgetRow('events', id, db);
  const dam = (await getAnimal(lines[0]!.animalId!, db))!;
  if (dam.femaleType === 'cow' && (wasHeifer || ids[0]!.startsWith(UNMARKED)))
    await update(db, 'animals', dam.id, { femaleType: wasHeifer ? 'heifer' : null });
  if (wasMoved && dam.groupName === 'Breeding') {
    const ofHerAge = nextGroup({ ...dam, groupName: null }, await groupRules(db), todayIso());
    await setAnimalGroup(dam.id, ofHerAge, db);
  }
}

/** Writes down whose calf it is. For her, and for who was down as its mother, it is as if its birth had said so. */
export const setDam = (animalId: string, damTag: string, open?: Db) =>
  save(async (db) => {
    const calf = await getAnimal(animalId, db);
    if (!calf) return;
    await update(db, 'animals', animalId, { damTag });
    await followName(db, calf);
    if (calf.species !== 'cattle' || !isDay(calf.dob)) return;
    await markNotCalved(db, calf.damTag, calf.dob);
    await markCalved(db, damTag, calf.dob);
  }, open);

/** Puts right when an animal was born. What was recorded of a calf's first day goes along, here and with its mother. */
export async function setDob(db: Db, { id, damTag, dob: was, passportAppliedAt }: AnimalRecord, dob: string) {
  // One that came without its day of birth has its passport.
  await update(db, 'animals', id, { dob, passportAppliedAt: passportAppliedAt || (was ? null : todayIso()) });
  const firstDay = (await animalEvents(id, db)).filter(
    ({ type, happenedAt }) => happenedAt === was && /^(birth|note|weight)$/.test(type),
  );
  if (!was || !firstDay.some(({ type }) => type === 'birth')) return; // one that came may be down as born that day
  const hers = (await calvings(db, damTag)).includes(was) ? [] : await calvedLines(db, damTag, was);
  const lines = [...firstDay, ...hers].map((line) => line.id);
  await updateAll(db, 'events', lines, { happenedAt: dob });
}
