import { addDays, isDay } from '@/lib/base/days';
import { dayAndYear, monthInFull } from '@/lib/base/when';

/** How the tax pages write days and periods. What the calendar doesn't have stays as it came. */

/** 5 Apr 2025 */
export const dayWords = dayAndYear;

/** January to March 2025 */
export function periodWords(start: string, end: string) {
  if (!isDay(start) || !isDay(end)) return [start, end].filter(Boolean).join(' to ');
  const [first, last] = [monthInFull(start), monthInFull(end)];
  if (start.slice(0, 7) === end.slice(0, 7)) return last;
  const isOneYear = start.slice(0, 4) === end.slice(0, 4);
  return `${isOneYear ? first.slice(0, -5) : first} to ${last}`;
}

export const nextDay = (day: string) => (isDay(day) ? addDays(day, 1) : day);
