import type { AnimalRecord, AnimalSex, CattleKind } from './animals';

/** What cattle are marked as. A male's kind stands in `maleType`, a female's in `femaleType`. */
export const KINDS: readonly { key: CattleKind; label: string; sex: AnimalSex }[] = [
  { key: 'bull', label: 'Bull', sex: 'male' },
  { key: 'steer', label: 'Steer', sex: 'male' },
  { key: 'cow', label: 'Cow', sex: 'female' },
  { key: 'heifer', label: 'Heifer', sex: 'female' },
];

type Kinded = Pick<AnimalRecord, 'sex' | 'maleType' | 'femaleType'>;

export const kindOf = ({ sex, maleType, femaleType }: Kinded): CattleKind | null =>
  sex === 'male' ? maleType : sex === 'female' ? femaleType : null;

export const kindLabel = (animal: Kinded): CattleKind | AnimalSex | null => kindOf(animal) || animal.sex;

const DAIRY_NAMES =
  /holstein|friesian|jersey|guernsey|ayrshire|brown ?swiss|montb[eé]liard|norwegian red|swedish red|fleckvieh|dairy shorthorn|kerry/i;
const DAIRY_CODES = /^(HO|HOL|FR|FRI|BF|JE|JER|GU|GUE|AY|AYR|BS|MO|MON|NR|SR|DSH)X?$/i;

/** Whether a breed, by its name or the register's code, is kept for milk; a cross counts with its breed. */
export const isDairyBreed = (breed: string | null | undefined) =>
  !!breed && (DAIRY_NAMES.test(breed) || DAIRY_CODES.test(breed.trim()));

export type Herd = 'sheep' | 'dairy' | 'beef';

/** The herd that an animal belongs to. A bull calf of a dairy breed is beef. */
export const herdOf = ({ species, sex, breed }: Pick<AnimalRecord, 'species' | 'sex' | 'breed'>): Herd => {
  if (species === 'sheep') return 'sheep';
  return sex !== 'male' && isDairyBreed(breed) ? 'dairy' : 'beef';
};
