import { sameTag } from '@/lib/base/compareTags';
import { isDay, todayIso } from '@/lib/base/days';
import { isWholeTag } from '@/lib/base/tags';
import { save, select, type Db } from '@/lib/store/db';
import {
  animalLabel,
  getAnimal,
  listAnimals,
  setAnimalGroup,
  type AnimalRecord,
  type AnimalSex,
} from '@/lib/store/herd/animals';
import { animalEvents, recordNote, type AnimalEvent } from '@/lib/store/herd/events';
import { groupRules } from '@/lib/store/herd/groupRules';
import { nextGroup } from '@/lib/store/herd/groups';
import { forgetRow, update } from '@/lib/store/rows';
import { giveTag } from './birthTags';

/** A calf whose birth was written down wrongly, or twice. It can be put right until that is registered. */

export type BirthFacts = { tag: string; sex: AnimalSex | null; dob: string };

type Calf = Pick<AnimalRecord, 'id'>;

/** What was recorded of its first day goes along to the right one, and it joins the group of its age. */
export const correctBirth = ({ id }: Calf, { tag, sex, dob }: BirthFacts) =>
  save(async (db) => {
    const calf = await getAnimal(id, db);
    if (!calf) return;
    if (tag.trim() && !sameTag(tag, calf.tag)) {
      await giveTag(calf, tag, db);
      await renameIn(calf, db);
    }
    if (sex !== calf.sex)
      await update(db, 'animals', id, { sex, maleType: null, femaleType: sex === 'female' ? 'heifer' : null });
    if (!isDay(dob) || dob === calf.dob) return;
    await update(db, 'animals', id, { dob });
    for (const event of await animalEvents(id, db)) {
      if (event.type === 'group_move') await forgetRow('events', event.id, db);
      else if (event.happenedAt === calf.dob && event.type !== 'treatment')
        await update(db, 'events', event.id, { happenedAt: dob });
    }
    const group = nextGroup({ ...calf, sex, dob, groupName: null }, await groupRules(db), todayIso());
    if (group && calf.groupName !== 'Breeding') await setAnimalGroup(id, group, db);
  });

/** The medicine book and the reports call an animal by the tag that it had then: a wrong one mustn't stay there. */
async function renameIn({ id, tag: wrong }: AnimalRecord, db: Db) {
  const { tag = '' } = (await getAnimal(id, db)) ?? {};
  if (!wrong || !tag) return;
  for (const table of ['treatments', 'reports'])
    await db.run(`UPDATE ${table} SET animalTag = ? WHERE animalId = ? AND animalTag = ?`, tag, id, wrong);
  // A part of a tag, as 41, may stand there for something else: the kilos of a weighing.
  if (isWholeTag(wrong))
    await db.run('UPDATE events SET details = REPLACE(details, ?, ?) WHERE animalId = ?', wrong, tag, id);
}

/**
 * Whether a birth can be taken back: not once the calf was treated, which has to stay on record. One that was born with its
 * tag has its id from that, and couldn't be recorded anew: it can go only where two phones have it under two days.
 */
export async function canTakeBackBirth({ id, tag }: Pick<AnimalRecord, 'id' | 'tag'>, events: readonly Told[]) {
  const isOnlyBorn = events.every(({ type }) => /^(birth|note|weight|group_move)$/.test(type));
  if (!isOnlyBorn || !events.some(({ type }) => type === 'birth')) return false;
  return !id.startsWith('tag-') || (await listAnimals(tag)).some((other) => other.id !== id && sameTag(other.tag, tag));
}
type Told = Pick<AnimalEvent, 'type'>;

/** Takes the calf off the register, as if it had never been there. */
export const takeBackBirth = ({ id }: Calf) =>
  save(async (db) => {
    const calf = await getAnimal(id, db);
    if (!calf) return;
    const text = `${animalLabel(calf)} — birth taken back, recorded by mistake`;
    for (const event of await select<Calf>(db, 'SELECT id FROM events WHERE animalId = ?', id))
      await forgetRow('events', event.id, db);
    await forgetRow('animals', id, db);
    await recordNote({ animalId: null, date: todayIso(), text }, db);
  });
