import { isDay } from '@/lib/base/days';
import { dayAndYear } from '@/lib/base/when';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { fullName } from './untagged';

/** Why animals can't have died or left on a day; null where they can. A wheel turned too far gives last year's. */
export function bornLater(animals: readonly AnimalRecord[], day: string) {
  const late = animals.find(({ dob }) => isDay(dob) && isDay(day) && dob > day);
  return late ? `${fullName(late)} was only born on ${dayAndYear(late.dob!)}. Check the date.` : null;
}
