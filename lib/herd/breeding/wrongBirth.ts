import { bareTag, sameTag } from '@/lib/base/compareTags';
import { isDay, todayIso } from '@/lib/base/days';
import { Told, type Words } from '@/lib/device/dialogs';
import { hearOfOthers } from '@/lib/link/sync/sync';
import { save, type Db } from '@/lib/store/db';
import {
  animalLabel,
  getAnimal,
  setAnimalGroup,
  untaggedAnimals,
  type AnimalRecord,
  type AnimalSex,
} from '@/lib/store/herd/animals';
import { setDam, setDob } from '@/lib/store/herd/births';
import { animalEvents, recordNote } from '@/lib/store/herd/events';
import { groupRules } from '@/lib/store/herd/groupRules';
import { nextGroup } from '@/lib/store/herd/groups';
import { forgetRow, update } from '@/lib/store/rows';
import { giveDam, giveTag } from './birthTags';

/** An animal whose birth or arrival was written down wrongly here, and a calf that was written down twice or never was. */

export type BirthFacts = { tag: string; damTag: string; sex: AnimalSex | null; dob: string };

/** Whether anything else stands there than the animal's record says. */
export const isCorrected = (animal: AnimalRecord, { tag, damTag, sex, dob }: Partial<BirthFacts>) =>
  !sameTag(tag ?? animal.tag, animal.tag) ||
  !sameTag(damTag ?? animal.damTag, animal.damTag) ||
  (sex ?? animal.sex) !== animal.sex ||
  (dob ?? animal.dob) !== animal.dob;

type Calf = Pick<AnimalRecord, 'id'>;

/**
 * Puts right those of the facts that are given. What was recorded under a wrong one goes along, and a calf joins the group
 * of its age. An emptied tag is free for the animal that has it.
 */
export const correctBirth = ({ id }: Calf, { tag, damTag, sex, dob }: Partial<BirthFacts>) =>
  save(async (db) => {
    const was = await getAnimal(id, db);
    if (!was) return; // another phone took it back
    if (sex && sex !== was.sex) {
      // Of one that came nobody knows whether she has calved.
      const isHeifer = sex === 'female' && was.species === 'cattle' && !was.arrivedOn;
      await update(db, 'animals', id, { sex, maleType: null, femaleType: isHeifer ? 'heifer' : null });
    }
    if (isDay(dob) && dob !== was.dob) await setDob(db, was, dob);
    const hasOtherDam = damTag !== undefined && !sameTag(damTag, was.damTag);
    if (hasOtherDam) await setDam(id, '', db); // first: the two may be under each other's tags
    if (tag !== undefined && !sameTag(tag, was.tag)) await giveTag(was, tag, db);
    if (hasOtherDam && bareTag(damTag)) await giveDam(was, damTag, db);
    await regroup(was, (await getAnimal(id, db))!, db);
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

/**
 * Whether a birth can be taken back: not once the calf was treated, which has to stay on record. Nor where the calf has a
 * tag, or its id is made from one: what is wrong with it can be put right, and the service host takes nothing again under
 * an id that was deleted. Of two calves under one tag the other has another id, and can go. Of two without, the last can:
 * so one stays, whichever of them each phone takes back.
 */
export async function canTakeBackBirth({ id, tag, damTag, dob, createdAt }: AnimalRecord, open?: Db) {
  const events = await animalEvents(id, open);
  if (!events.some(({ type }) => type === 'birth')) return false;
  if (!events.every(({ type }) => /^(birth|note|weight|group_move)$/.test(type))) return false;
  if (tag || id.startsWith('tag-')) return /^tag-.*-\d{4}-\d\d-\d\d$/.test(id);
  const alike = (await untaggedAnimals(open)).filter((calf) => sameTag(calf.damTag, damTag) && calf.dob === dob);
  return alike.every((calf) => calf.createdAt <= createdAt);
}

/** Takes the calf off the register, as if it had never been there. */
export const takeBackBirth = ({ id: calfId }: Calf) =>
  save(async (db) => {
    const was = await getAnimal(calfId, db);
    if (!was) return; // another phone took it back
    if (!(await canTakeBackBirth(was, db))) throw new Told(...MORE_KNOWN);
    const text = `${animalLabel(was)} — birth taken back, recorded by mistake`;
    await setDam(was.id, '', db); // who isn't its mother may not have calved at all
    for (const { id } of await animalEvents(was.id, db)) await forgetRow('events', id, db);
    await forgetRow('animals', was.id, db);
    await recordNote({ animalId: null, date: todayIso(), text }, db);
  });

/** The same once the other phones were heard: one may have given the calf its tag or a medicine, and then it stays. */
export async function takeOffCalf(calf: Calf) {
  await hearOfOthers();
  await takeBackBirth(calf);
}

const MORE_KNOWN: Words = ['Nothing was taken off', 'More was recorded of this calf meanwhile.'];
