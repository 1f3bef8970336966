import { isDay } from '@/lib/base/days';
import { dayAndYear } from '@/lib/base/when';
import { animalLabel, type AnimalRecord } from '@/lib/store/herd/animals';
import { kindLabel } from '@/lib/store/herd/kinds';

/** Until it has its tag a calf goes by its mother's, and so does its twin: they are told apart by what follows here. */

type Named = Pick<AnimalRecord, 'tag' | 'damTag' | 'dob' | 'sex' | 'maleType' | 'femaleType'>;

/** The kind and day of birth of an animal without a tag; nothing for all others. */
export const aboutUntagged = ({ tag, dob, ...animal }: Omit<Named, 'damTag'>) =>
  tag ? [] : [kindLabel(animal), isDay(dob) && `born ${dayAndYear(dob)}`].filter((known) => !!known);

/** What an animal is called where its name stands alone, as in a summary. */
export function fullName(animal: Named) {
  const about = aboutUntagged(animal).join(', ');
  return about ? `${animalLabel(animal)} (${about})` : animalLabel(animal);
}
