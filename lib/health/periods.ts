import { readNumber } from '@/lib/base/readNumber';
import { MOST_DAYS } from '@/lib/store/health/treatments';
import type { MilkUnit } from './medicineInHand';

/** How the withdrawals that are typed become the whole days that the medicine book keeps. */

/** A box takes one number and nothing else: the 4 of "4 weeks" are no days. */
const ONE_NUMBER = /^\d*[.,]?\d*$/;

/** The hours in a box; null for what is no such number. */
export function hoursIn(typed: string, unit: MilkUnit) {
  const period = ONE_NUMBER.test(typed.trim()) ? readNumber(typed) : null;
  if (period === null) return null;
  const hours = unit === 'hours' ? period : 24 * period;
  return hours <= 24 * MOST_DAYS ? hours : null;
}

/** Part days count whole, so that nothing is eaten too early. */
export function meatDays(typed: string) {
  const hours = hoursIn(typed, 'days');
  return hours === null ? null : Math.ceil(hours / 24);
}

/**
 * On the last of these days the milk goes back in the tank, from the morning's milking on. So the hours must be over at six
 * in the morning, also after a dose at six in the evening.
 */
export function milkDays(typed: string, unit: MilkUnit) {
  const hours = hoursIn(typed, unit);
  return hours && Math.ceil((hours + 12) / 24);
}
