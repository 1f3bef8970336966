import { tagKey, tagKeyOf } from '@/lib/base/compareTags';
import { isDay } from '@/lib/base/days';
import { isWholeTag } from '@/lib/base/tags';
import { save, selectOne, type Db } from '@/lib/store/db';
import { id, nowIso } from '@/lib/store/ids';
import { stayPut } from '@/lib/store/land/stayPut';
import { forgetRow, insert, replace, update } from '@/lib/store/rows';
import { getAnimal, setAnimalGroup, type AnimalRecord } from './animals';
import { addEvent, newEvent } from './events';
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
    if (species === 'cattle' && tagKey(damTag)) await markCalved(db, damTag, dob);
    return calf;
  }, open);

const bornOf = (damTag: string | null) => `Born — dam ${damTag ?? ''}`;

async function markCalved(db: Db, damTag: string, day: string) {
  const dam = await selectOne<AnimalRecord>(
    db,
    `SELECT * FROM animals
     WHERE ${tagKeyOf('tag')} = ? AND species = 'cattle' AND status = 'on_farm' AND sex IS NOT 'male'`,
    tagKey(damTag),
  );
  if (!dam || (dam.femaleType === 'cow' && dam.groupName === 'Breeding')) return;
  await stayPut([dam.id], 'Breeding', db);
  await update(db, 'animals', dam.id, { sex: 'female', femaleType: 'cow', groupName: 'Breeding' });
  const nowCow = dam.femaleType === 'heifer' ? ' — now a cow' : '';
  const moved = dam.groupName === 'Breeding' ? '' : ', moved into Breeding';
  await addEvent(db, {
    animalId: dam.id,
    type: 'note',
    happenedAt: day,
    details: `${dam.tag} calved${nowCow}${moved}`,
  });
}

/** Takes back what `markCalved` made of a heifer that has no calf after all: she joins the group of her age again. */
async function markNotCalved(db: Db, damTag: string | null) {
  const [dam] = await db.all<{ id: string; note: string; details: string }>(
    `SELECT animals.id, events.id AS note, details FROM animals JOIN events ON animalId = animals.id
     WHERE ${tagKeyOf('tag')} = ?1 AND +type = 'note' AND INSTR(details, ' calved — now a cow')
       AND NOT EXISTS (SELECT 1 FROM animals calf WHERE ${tagKeyOf('calf.damTag')} = ?1)`,
    tagKey(damTag),
  );
  if (!dam) return;
  await forgetRow('events', dam.note, db);
  await update(db, 'animals', dam.id, { femaleType: 'heifer' });
  if (dam.details.endsWith('Breeding')) await setAnimalGroup(dam.id, null, db);
}

/** Writes down whose calf it is. For her, and for who was down as its mother, it is as if its birth had said so. */
export const setDam = (animalId: string, damTag: string, open?: Db) =>
  save(async (db) => {
    const calf = await getAnimal(animalId, db);
    if (!calf) return;
    await update(db, 'animals', animalId, { damTag });
    const births = await db.all<{ id: string }>(
      `SELECT id FROM events WHERE animalId = ? AND type = 'birth' AND details = ?`,
      animalId,
      bornOf(calf.damTag),
    );
    for (const birth of births) await update(db, 'events', birth.id, { details: bornOf(damTag) });
    await markNotCalved(db, calf.damTag);
    if (calf.species === 'cattle' && isDay(calf.dob) && tagKey(damTag)) await markCalved(db, damTag, calf.dob);
  }, open);
