import { isDay } from '@/lib/base/days';
import { dayAndYear } from '@/lib/base/when';
import { isSure } from '@/lib/device/dialogs';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { fullName } from './untagged';

/**
 * Asks, before a wizard saves, whether an animal died or left before it was born or came: a date wheel turned too far gives
 * last year. It may be the other day that is wrong, so whoever says so goes on.
 */
export async function isRightDay(animals: readonly AnimalRecord[], day: string) {
  const isLater = (from: string | null) => isDay(from) && isDay(day) && from > day;
  const late = animals.find(({ dob, arrivedOn }) => isLater(dob) || isLater(arrivedOn));
  if (!late) return true;
  const since = isLater(late.dob)
    ? `was only born on ${dayAndYear(late.dob!)}`
    : `only came on ${dayAndYear(late.arrivedOn!)}`;
  const message = `${fullName(late)} ${since}, by your register.`;
  return isSure(`${dayAndYear(day)}?`, message, 'The date is right', 'Go back');
}
