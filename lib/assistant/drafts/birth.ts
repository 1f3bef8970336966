import { bareTag, sameTag } from '@/lib/base/compareTags';
import { pack } from '@/lib/base/regions';
import { spacedTag } from '@/lib/base/tags';
import { choose } from '@/lib/device/dialogs';
import { readMothers } from '@/lib/herd/breeding/birth';
import { isMales, isMothersTag } from '@/lib/herd/breeding/birthTags';
import { withTag } from '@/lib/herd/register/register';
import { registration } from '@/lib/herd/register/registration';
import type { Db } from '@/lib/store/db';
import { animalLabel, animalsHere, listAnimals } from '@/lib/store/herd/animals';
import { recordBirth, type NewBirth } from '@/lib/store/herd/births';
import type { BirthDraft } from './draft';
import { checkDay, notSaved } from './notSaved';
import { animalsWith, whichOf } from './whichAnimals';

/** The animals on the farm that may be the mother, by what is said of her tag. */
async function damsFitting({ damTag = '', species }: BirthDraft) {
  if (species !== 'sheep') return animalsWith(damTag, await readMothers());
  const ewes = (await animalsHere()).filter(({ species, sex }) => species === 'sheep' && sex !== 'male');
  return animalsWith(damTag, ewes);
}

/** What the farmer should know before he confirms a birth: a mother of whom nobody knows may be one misheard. */
export async function damWarning(draft: BirthDraft) {
  if (!draft.damTag || (await damsFitting(draft)).length) return null;
  return `No ${draft.species === 'sheep' ? 'ewe' : 'cow'} on the farm with that in her tag.`;
}

/** Gets a birth ready to be saved; null where the farmer thought better of it. */
export async function settleBirth(draft: BirthDraft, dob: string) {
  const { calfTag, damTag, species = 'cattle' } = draft;
  if (!calfTag || !damTag) throw new Error('Missing the tag numbers — add them by hand in Record.');
  checkDay(dob);
  checkTag(calfTag);
  const dams = await damsFitting(draft);
  const [dam] = dams.length ? await whichOf(damTag, dams, dob) : [];
  if (dams.length && !dam) return null;
  if (!dam) checkTag(damTag);
  if (!dam && isMales(damTag, await listAnimals())) throw notSaved(`${damTag} is a male’s tag`);
  const tags = { calfTag: calfTag.toUpperCase(), damTag: dam ? spacedTag(dam.tag) : damTag.toUpperCase() };
  if (isMothersTag(tags)) throw notSaved(`${calfTag} is the mother’s tag`);
  const sex = draft.sex ?? (await askSex(species));
  if (!sex) return null;
  const birth = { ...tags, species, sex, dob };

  const record = async (db: Db) => {
    const known = await findCalf(birth, db);
    if (known) throw new Error(`${animalLabel(known)} is on the register already — look it up in Livestock.`);
    await recordBirth(birth, db);
    return species === 'cattle'
      ? `Saved. The ${registration(pack()).clock} is running on the Home screen.`
      : 'Saved. The lamb is on your register.';
  };
  return { draft: { ...draft, sex }, record };
}

/** What was never said isn't guessed: the cattle register hears of a bull calf as one. */
async function askSex(species: 'cattle' | 'sheep') {
  const [male, female] = species === 'sheep' ? (['Ram', 'Ewe'] as const) : (['Bull', 'Heifer'] as const);
  const pressed = await choose(`${male} or ${female.toLowerCase()}?`, '', [
    male,
    female,
    { label: 'Cancel', style: 'cancel' },
  ]);
  return pressed === male ? 'male' : pressed === female ? 'female' : null;
}

/** Lets nothing into the register as a tag that is none, or is two: "not tagged yet", "0123 and 0124". */
function checkTag(text: string) {
  const isOne = /^[\w\s.-]+$/.test(text) && /\d/.test(text) && !/[a-z]{3}/i.test(text) && bareTag(text).length < 16;
  if (!isOne) throw notSaved(`“${text}” isn’t one ear tag`);
}

/**
 * The calf, if it was written down before: with this tag, or on the day by the same mother with a part of the tag, or
 * still without one.
 */
async function findCalf({ calfTag, damTag, dob }: NewBirth, db: Db) {
  const wanted = bareTag(calfTag);
  const isPart = (tag: string) => wanted.endsWith(tag) || tag.endsWith(wanted);
  const animals = await listAnimals('', db);
  return (
    withTag(animals, calfTag) ??
    animals.find((calf) => calf.dob === dob && sameTag(calf.damTag, damTag) && isPart(bareTag(calf.tag)))
  );
}
