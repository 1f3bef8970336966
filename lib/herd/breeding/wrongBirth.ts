import { sameTag } from '@/lib/base/compareTags';
import { isDay, todayIso } from '@/lib/base/days';
import { pack } from '@/lib/base/regions';
import { isWholeTag } from '@/lib/base/tags';
import { Told, type Words } from '@/lib/device/dialogs';
import { hearFirst } from '@/lib/herd/filing/hearFirst';
import { save, type Db } from '@/lib/store/db';
import { animalLabel, getAnimal, setAnimalGroup, type AnimalRecord, type AnimalSex } from '@/lib/store/herd/animals';
import { animalEvents, recordNote, type AnimalEvent } from '@/lib/store/herd/events';
import { groupRules } from '@/lib/store/herd/groupRules';
import { nextGroup } from '@/lib/store/herd/groups';
import { calvesBeingRegistered, getFilingManagedByUs } from '@/lib/store/herd/reports';
import { forgetRow, update } from '@/lib/store/rows';
import { giveTag } from './birthTags';

/** A calf whose birth was written down wrongly, or twice. It can be put right until that is registered. */

export type BirthFacts = { tag: string; sex: AnimalSex | null; dob: string };

type Calf = Pick<AnimalRecord, 'id'>;

/** What was recorded of its first day goes along to the right one, and it joins the group of its age. */
export const correctBirth = (calf: Calf, { tag, sex, dob }: BirthFacts) =>
  whileOurs(calf, async (was, db) => {
    const { id } = was;
    if (!sameTag(tag, was.tag)) {
      await giveTag(was, tag, db);
      await renameIn(was, db);
    }
    if (sex !== was.sex)
      await update(db, 'animals', id, { sex, maleType: null, femaleType: sex === 'female' ? 'heifer' : null });
    if (!isDay(dob) || dob === was.dob) return;
    await update(db, 'animals', id, { dob });
    for (const event of await animalEvents(id, db))
      if (event.happenedAt === was.dob && !/^(treatment|group_move)$/.test(event.type))
        await update(db, 'events', event.id, { happenedAt: dob });
    await regroup(was, { ...was, sex, dob }, db);
  });

/** Has a calf follow its age where its group came from that: where the farmer put it elsewhere it stays. */
async function regroup(was: AnimalRecord, is: AnimalRecord, db: Db) {
  const rules = await groupRules(db);
  const [before, now] = [was, is].map((calf) => nextGroup({ ...calf, groupName: null }, rules, todayIso()));
  if (!now || was.groupName !== before || now === before) return;
  for (const { id, type } of await animalEvents(is.id, db))
    if (type === 'group_move') await forgetRow('events', id, db);
  await setAnimalGroup(is.id, now, db);
}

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
 * Whether a birth can be taken back: not once the calf was treated, which has to stay on record. Nor one whose id is made
 * from a tag alone. No phone could record that tag anew: the service host takes nothing again under an id that was deleted.
 * Of two calves under one tag the other has another id, and can go.
 */
export const canTakeBackBirth = ({ id }: Calf, events: readonly Pick<AnimalEvent, 'type'>[]) =>
  events.every(({ type }) => /^(birth|note|weight|group_move)$/.test(type)) &&
  (!id.startsWith('tag-') || /-\d{4}-\d\d-\d\d$/.test(id));

/** Takes the calf off the register, as if it had never been there. */
export const takeBackBirth = (calf: Calf) =>
  whileOurs(calf, async (was, db) => {
    const events = await animalEvents(was.id, db);
    if (!canTakeBackBirth(was, events)) throw new Told(...MORE_KNOWN);
    const text = `${animalLabel(was)} — birth taken back, recorded by mistake`;
    for (const { id } of events) await forgetRow('events', id, db);
    await forgetRow('animals', was.id, db);
    await recordNote({ animalId: null, date: todayIso(), text }, db);
  });

/** Changes a calf whose birth the cattle register doesn't have yet. What we file it has from the next morning on. */
async function whileOurs({ id }: Calf, change: (calf: AnimalRecord, db: Db) => Promise<void>) {
  const saved = (await getAnimal(id))?.createdAt ?? '';
  if (saved < todayIso() && (await getFilingManagedByUs())) await hearFirst('this birth');
  await save(async (db) => {
    const calf = await getAnimal(id, db);
    if (!calf) return; // another phone took it back
    const isSent = (await calvesBeingRegistered(db)).has(id);
    if (isSent || calf.passportAppliedAt) throw new Told('Registered already', registered());
    await change(calf, db);
  });
}

const MORE_KNOWN: Words = ['Nothing was taken off', 'More was recorded of this calf meanwhile.'];
const registered = () => `${pack().livestock.cattleRegister} has this birth as it stands. Put it right there.`;
