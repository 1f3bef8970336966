import { addDays, isDay, MONTHS } from '@/lib/base/days';
import { dayAndYear } from '@/lib/base/when';

/** How the tax pages write days and periods. What the calendar doesn't have stays as it came. */

/** 5 Apr 2025 */
export const dayWords = dayAndYear;

/** January to March 2025 */
export function periodWords(start: string, end: string) {
  if (!isDay(start) || !isDay(end)) return [start, end].filter(Boolean).join(' to ');
  const [first, last] = [monthOf(start), monthOf(end)];
  if (start.slice(0, 7) === end.slice(0, 7)) return last;
  const isOneYear = start.slice(0, 4) === end.slice(0, 4);
  return `${isOneYear ? first.slice(0, -5) : first} to ${last}`;
}

const monthOf = (day: string) => `${MONTHS[Number(day.slice(5, 7)) - 1]} ${day.slice(0, 4)}`;

export const nextDay = (day: string) => (isDay(day) ? addDays(day, 1) : day);
