import { tagKey } from '@/lib/base/compareTags';
import { isDay, todayIso } from '@/lib/base/days';
import { spacedTag, typedTag } from '@/lib/base/tags';
import { crossOf } from '@/lib/herd/breedChoice';
import { breedCode } from '@/lib/herd/breeds';
import { isHere } from '@/lib/herd/register/register';
import { endingFirst } from '@/lib/herd/tags/endingFirst';
import { monthsOld } from '@/lib/store/herd/ages';
import { animalsHere, listAnimals, type AnimalRecord } from '@/lib/store/herd/animals';
import type { NewBirth } from '@/lib/store/herd/births';

/** What the farmer says about a birth, and what follows from it. */
export type BirthAnswers = {
  species: 'cattle' | 'sheep';
  sex: 'female' | 'male';
  damTag: string;
  /** How the mother's tag is being read. */
  way: 'wand' | 'hand' | null;
  /** A breed code, or a breed that was typed. */
  sire: string;
  calfTag: string;
  dob: string;
  lambs: string;
  lambBreed: string;
};

export const newBirth = (today: string): BirthAnswers => ({
  species: 'cattle',
  sex: 'female',
  damTag: '',
  way: null,
  sire: '',
  calfTag: '',
  dob: today,
  lambs: '',
  lambBreed: '',
});

/** The cattle that may have calved: females of a year or more, and those whose age nobody knows. */
export const possibleMothers = (animals: readonly AnimalRecord[], today: string) =>
  animals.filter(
    ({ species, sex, dob }) => species === 'cattle' && sex === 'female' && (!isDay(dob) || monthsOld(dob, today) >= 12),
  );

export const readMothers = async () => possibleMothers(await animalsHere(), todayIso());

/** The whole register, in which a calf's tag may stand already, and the mothers on it. */
export async function readForBirth() {
  const animals = await listAnimals();
  return { animals, mothers: possibleMothers(animals.filter(isHere), todayIso()) };
}

type Mother = Pick<AnimalRecord, 'id' | 'tag' | 'breed' | 'dob' | 'groupName'>;

const keyOf = (typed: string) => tagKey(typedTag(typed));

function motherWith<Cow extends Mother>(typed: string, mothers: readonly Cow[]) {
  const wanted = keyOf(typed);
  return wanted ? mothers.find(({ tag }) => tagKey(tag) === wanted) : undefined;
}

/** The cows that a typed tag fits: the one that has it, else all whose tag ends so. */
export function mothersFitting<Cow extends Mother>(typed: string, mothers: readonly Cow[]): Cow[] {
  const her = motherWith(typed, mothers);
  const wanted = keyOf(typed);
  if (her || wanted.length < 2) return her ? [her] : [];
  return mothers.filter(({ tag }) => tagKey(tag).endsWith(wanted));
}

/** The cows that a part of a tag may mean, or a line that says why there are none; neither once she is found. */
type MotherPicks<Cow> = { cows: Cow[]; line?: string };

const MOST_PICKS = 6;

export function motherPicks<Cow extends Mother>(typed: string, mothers: readonly Cow[]): MotherPicks<Cow> {
  const wanted = keyOf(typed);
  if (wanted.length < 2) {
    const line = `${mothers.length} cows and heifers on the farm. Type a few numbers from her tag to find her.`;
    return mothers.length ? { cows: [], line } : { cows: [] };
  }
  if (motherWith(typed, mothers)) return { cows: [] };
  const holding = mothers.filter(({ tag }) => tagKey(tag).includes(wanted));
  if (!holding.length) return { cows: [], line: 'No cow on the farm with that in her tag.' };
  return { cows: endingFirst(holding, wanted).slice(0, MOST_PICKS) };
}

/** A cow in short: her breed, her years and her group. */
export const aboutMother = ({ breed, dob, groupName }: Mother, today: string) =>
  [breed, isDay(dob) && `${Math.floor(monthsOld(dob, today) / 12)} yr`, groupName].filter(Boolean).join(' · ');

/** A calf is of its parents' breed where they share one, else a cross of its sire's. */
export function calfBreed(sire: string, dam?: Pick<AnimalRecord, 'breed'>) {
  if (!sire) return null;
  return breedCode(dam?.breed ?? '') === sire ? sire : (crossOf(sire) ?? sire);
}

/** The mother's tag to write down, and she herself where she is known. The end of a tag stands for the one cow that it fits. */
export function damFrom<Cow extends Mother>(typed: string, mothers: readonly Cow[]) {
  const [cow, other] = mothersFitting(typed, mothers);
  const dam = other ? undefined : cow;
  return { dam, damTag: typedTag(dam && !motherWith(typed, [dam]) ? spacedTag(dam.tag) : typed) };
}

/** The calf to write down. */
export function calfFrom({ calfTag, sex, sire, dob, ...answers }: BirthAnswers, mothers: readonly Mother[]): NewBirth {
  const { dam, damTag } = damFrom(answers.damTag, mothers);
  return { calfTag: typedTag(calfTag), damTag, species: 'cattle', sex, dob, breed: calfBreed(sire, dam) };
}
