import { tagKey } from '@/lib/base/compareTags';
import { spacedTag } from '@/lib/base/tags';
import { calfFrom, newBirth, readMothers } from '@/lib/herd/birth';
import { breedName, BREEDS } from '@/lib/herd/breeds';
import type { Db } from '@/lib/store/db';
import { animalsHere, listAnimals, recordBirth, type AnimalRecord } from '@/lib/store/herd/animals';
import { sireBreedFor } from '@/lib/store/herd/breeding';
import { checkDay } from './draftDay';
import type { BirthDraft } from './draft';
import { askWhich, meantBy } from './whichAnimals';

/** The animals on the farm that may be the mother. */
const readDams = async ({ species }: BirthDraft) =>
  species === 'sheep'
    ? (await animalsHere()).filter(({ species, sex }) => species === 'sheep' && sex !== 'male')
    : readMothers();

/** The newborn as the form would write it down, with the sire's breed by its mother's last service. */
async function newborn(draft: BirthDraft, dob: string, dams: readonly AnimalRecord[]) {
  const { calfTag = '', damTag = '', species = 'cattle', sex = 'female' } = draft;
  const answers = { ...newBirth(dob), calfTag, damTag, sex };
  const served =
    species === 'cattle' ? await sireBreedFor(calfFrom(answers, dams).damTag, dob).catch(() => null) : null;
  return { ...calfFrom({ ...answers, sire: served && BREEDS[served] ? served : '' }, dams), species };
}

/** What the farmer should know before he confirms a birth. */
export async function birthLines(draft: BirthDraft, dob: string) {
  const { damTag, species } = draft;
  const dams = await readDams(draft);
  const { breed } = await newborn(draft, dob, dams);
  const isStranger = !!damTag && !meantBy(damTag, dams).found.length;
  return [
    ...(breed ? [`The calf goes down as ${breedName(breed)}.`] : []),
    ...(isStranger ? [`No ${species === 'sheep' ? 'ewe' : 'cow'} on the farm with that in her tag.`] : []),
  ];
}

/** Gets a birth ready to be saved; null where the farmer thought better of it. */
export async function settleBirth(draft: BirthDraft, dob: string) {
  const { calfTag, damTag } = draft;
  if (!calfTag || !damTag) throw new Error('Missing the tag numbers — add them by hand in Record.');
  checkDay(dob);
  const dams = await readDams(draft);
  const { found, sure } = meantBy(damTag, dams);
  const [dam] = sure || !found.length ? [] : await askWhich(damTag, found);
  if (!sure && found.length && !dam) return null;
  // Of a cow that was only picked now nobody has seen what her last service would make of the calf.
  const birth = { ...(await newborn(draft, dob, dams)), ...(dam && { damTag: spacedTag(dam.tag) }) };

  return async (db: Db) => {
    const known = await listAnimals(birth.calfTag, db);
    if (known.some(({ tag }) => tagKey(tag) === tagKey(birth.calfTag)))
      throw new Error(`${birth.calfTag} is on the register already — look it up in Livestock.`);
    await recordBirth(birth, db);
    return birth.species === 'cattle'
      ? 'Saved. The passport clock is running on the Home screen.'
      : 'Saved. The lamb is on your register.';
  };
}
