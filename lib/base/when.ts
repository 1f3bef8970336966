import { addDays, isDay, MONTHS, SHORT_MONTHS, SHORT_WEEKDAYS, todayIso, WEEKDAYS } from './days';

/** How far off a deadline is, in words. Days left are whole days from today, negative once past. */

/** "today", "tomorrow", "Thursday", "14 Mar". `day` is the day itself, where the caller has it. */
export function when(daysLeft: number, day?: string | null) {
  if (daysLeft <= 0) return 'today';
  if (daysLeft === 1) return 'tomorrow';
  const given = day?.slice(0, 10);
  const due = isDay(given) ? given : addDays(todayIso(), daysLeft);
  return daysLeft < 7 ? weekday(due) : shortDay(due);
}

export const onWhen = (daysLeft: number, day?: string | null) =>
  daysLeft > 1 ? `on ${when(daysLeft, day)}` : when(daysLeft, day);

export const overdueFor = (daysLeft: number) => (daysLeft === -1 ? 'a day overdue' : `${-daysLeft} days overdue`);

/** Thursday */
export const weekday = (day: string) => WEEKDAYS[new Date(day).getUTCDay()] ?? '';

/** Sat */
export const shortWeekday = (day: string) => SHORT_WEEKDAYS[new Date(day).getUTCDay()];

/** Sat 14 */
export const weekdayAndDate = (day: string) => `${shortWeekday(day)} ${Number(day.slice(8))}`;

const shortMonth = (day: string) => SHORT_MONTHS[Number(day.slice(5, 7)) - 1];

/** 14 Mar */
export const shortDay = (day: string) => `${Number(day.slice(8, 10))} ${shortMonth(day)}`;

/** Mar 2026 */
export const monthAndYear = (day: string) => `${shortMonth(day)} ${day.slice(0, 4)}`;

/** March 2026 */
export const monthInFull = (day: string) => `${MONTHS[Number(day.slice(5, 7)) - 1]} ${day.slice(0, 4)}`;

/** 14 Mar, or 14 Mar 2024 where that is another year; what the calendar doesn't have stays as it is. */
export const pastDay = (day: string, today = todayIso()) =>
  isDay(day) && day.slice(0, 4) === today.slice(0, 4) ? shortDay(day) : dayAndYear(day);

/** 14 Mar 2026; what the calendar doesn't have stays as it is. */
export const dayAndYear = (day: string) => (isDay(day) ? `${shortDay(day)} ${day.slice(0, 4)}` : day);

/** Sat 14 Mar 2026 */
export const dayInFull = (day: string) => `${shortWeekday(day)} ${dayAndYear(day)}`;
