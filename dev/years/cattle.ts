import type { AnimalSex, CattleKind } from '@/lib/store/herd/animals';
import type { Entry } from './diary';

/** The diary's cattle as their tags and passports have them. */

export const tagOf = (animal: number) => `UK3412341000${String(animal).padStart(2, '0')}`;
export const animalWith = (tag: string) => Number(tag.slice(-2));

/** The first ten are cows; of the others those with an odd number are steers. */
const sexOf = (animal: number): AnimalSex => (animal > 10 && animal % 2 ? 'male' : 'female');
export const kindOf = (animal: number): CattleKind =>
  sexOf(animal) === 'male' ? 'steer' : animal > 10 ? 'heifer' : 'cow';

/** Who wasn't born here was born elsewhere, long ago. */
export function passportOf(animal: number, diary: readonly Entry[]) {
  const birth = diary.find((entry) => entry.animal === animal && entry.what === 'born');
  return {
    tag: tagOf(animal),
    breed: 'Limousin',
    sex: sexOf(animal),
    dob: birth?.day ?? '2023-03-01',
    damTag: tagOf(Number(birth?.word ?? 99)),
  };
}
