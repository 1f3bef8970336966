import { isDay } from '@/lib/base/days';
import { dayAndYear } from '@/lib/base/when';
import { isSure } from '@/lib/device/dialogs';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { fullName } from './untagged';

/**
 * Asks, before a wizard saves, whether an animal died or left before it was born: a date wheel turned too far gives last
 * year. It may be the day of birth that is wrong, so whoever says so goes on.
 */
export async function isRightDay(animals: readonly AnimalRecord[], day: string) {
  const late = animals.find(({ dob }) => isDay(dob) && isDay(day) && dob > day);
  if (!late) return true;
  const message = `${fullName(late)} was only born on ${dayAndYear(late.dob!)}, by your register.`;
  return isSure(`${dayAndYear(day)}?`, message, 'The date is right', 'Go back');
}
