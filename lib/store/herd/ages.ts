import { addDays, addMonths, daysBetween, isDay, localDay, todayIso } from '@/lib/base/days';
import { fmtCount } from '@/lib/base/format';

/** Whole months from a day of birth to another day: from 31 January, 0 on 29 February and 1 on 1 March. */
export const monthsOld = (dob: string, day: string) =>
  monthOf(day) - monthOf(dob) - (part(day, 8) < part(dob, 8) ? 1 : 0);

const part = (day: string, at: number) => Number(day.slice(at, at + 2)) || 1;
const monthOf = (day: string) => Number(day.slice(0, 4)) * 12 + part(day, 5);

/** The last day of birth of animals that many months old, by the same count; a day like 31 February only compares. */
export const bornBy = (day: string, months: number) =>
  addMonths(`${day.slice(0, 8)}01`, -months).slice(0, 8) + day.slice(8);

export const daysOld = (dob: string, day = todayIso()) => daysBetween(dob, day);

/** "91 days", "6 months", "30 months, 5 days"; nothing without a day of birth, or before it. */
export function ageLabel(dob: string | null | undefined, now = new Date()) {
  const today = localDay(now);
  if (!isDay(dob) || dob > today) return null;
  const days = daysOld(dob, today);
  if (days <= 91) return fmtCount(days, 'day');
  const months = monthsOld(dob, today);
  // The month's own last day stands for a day of birth that it lacks.
  const firstOfMonth = addMonths(`${dob.slice(0, 8)}01`, months);
  const lastOfMonth = addDays(addMonths(firstOfMonth, 1), -1);
  const sameDate = firstOfMonth.slice(0, 8) + dob.slice(8);
  const over = daysBetween(sameDate < lastOfMonth ? sameDate : lastOfMonth, today);
  return over ? `${fmtCount(months, 'month')}, ${fmtCount(over, 'day')}` : fmtCount(months, 'month');
}
