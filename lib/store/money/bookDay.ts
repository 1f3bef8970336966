import { toIsoDay } from '@/lib/base/format';

/** The day that a paper counts on: its own or, where that doesn't read as one, the day it was written down. */
export const bookDay = (own: string | null | undefined, { createdAt }: { createdAt: string }) =>
  toIsoDay(own) ?? toIsoDay(createdAt) ?? '';

/**
 * In SQL: whether a record may count on one of the days from ?1 to ?2, by the column with its own day. One that isn't stored
 * as days are is for `bookDay` to read.
 */
export function mayCountIn(column: string) {
  const day = `substr(${column}, 1, 10)`;
  return `(${day} BETWEEN ?1 AND ?2 OR (date(${day}) = ${day}) IS NOT 1)`;
}

/** The order of papers in a list. */
export const latestFirst = (a: { date: string }, b: { date: string }) =>
  a.date < b.date ? 1 : a.date > b.date ? -1 : 0;
