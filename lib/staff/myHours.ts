import { addDays, mondayOf } from '@/lib/base/days';
import { pastDay, shortWeekday } from '@/lib/base/when';
import { addUp } from './figures';
import type { StaffShift } from './worker';

/** Today, Yesterday, or Sat 20 Sep, with its year where that is another one. */
export function dayLabel(day: string, today: string) {
  if (day === today) return 'Today';
  if (day === addDays(today, -1)) return 'Yesterday';
  return `${shortWeekday(day)} ${pastDay(day, today)}`;
}

/** Today — 7.5 hours */
export const hoursLine = (day: string, hours: number, today: string) => `${dayLabel(day, today)} — ${hours} hours`;

/** The hours booked in this week, from Monday to Sunday. */
export const hoursThisWeek = (shifts: readonly StaffShift[], today: string) =>
  addUp(shifts.map(({ worked_on, hours }) => (mondayOf(worked_on) === mondayOf(today) ? hours : null)));
