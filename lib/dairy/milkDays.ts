import { addDays, addMonths, daysBetween, isDay } from '@/lib/base/days';
import { dayOf, monthOf, type MilkStatement } from '@/lib/store/money/milk';

/** A statement is for some weeks: a first day that lies further back was misread. */
const LONGEST = 100;

/** The first and the last day of a statement's milk: a month of it, where it doesn't say. */
function spanOf(statement: MilkStatement) {
  const { periodFrom, periodTo } = statement;
  const first = `${monthOf(statement)}-01`;
  if (!isDay(periodTo)) return { start: first, end: addDays(addMonths(first, 1), -1) };
  const long = isDay(periodFrom) ? daysBetween(periodFrom, periodTo) : -1;
  const isRead = 0 <= long && long < LONGEST;
  return { start: isRead ? periodFrom! : addMonths(addDays(periodTo, 1), -1), end: periodTo };
}

const earliest = (days: readonly string[]) => days.reduce((one, other) => (one < other ? one : other));
const latest = (days: readonly string[]) => days.reduce((one, other) => (one > other ? one : other));

/**
 * Over how many days the litres of a period's statements were milked. These needn't begin and end with the period, and
 * before the farm's first statement and after its last nobody knows of the milk. Weeks without any between two statements
 * count: the cows were dry. `all` are the farm's confirmed statements, of any day.
 */
export function daysMilked(all: readonly MilkStatement[], from: string, to: string) {
  const told = all.filter(({ litres }) => litres).map((milk) => ({ day: dayOf(milk), ...spanOf(milk) }));
  const inside = told.filter(({ day }) => from <= day && day <= to);
  if (!inside.length) return 0;
  const first = earliest(inside.map(({ start }) => start));
  const last = latest(inside.map(({ end }) => end));
  const later = told.filter(({ day }) => day > to).map(({ start }) => start);
  const start = told.some(({ day }) => day < from) ? earliest([first, from]) : first;
  const end = later.length ? latest([last, earliest([to, addDays(earliest(later), -1)])]) : last;
  return daysBetween(start, end) + 1;
}
