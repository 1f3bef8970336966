import { readObject } from '@/lib/base/json';
import { isSame } from '@/lib/base/same';
import { GROUPS, type CattleGroup } from '@/lib/store/herd/ladder';
import { TAKEN_BACK } from '@/lib/store/herd/reportIds';
import { TABLES, type Synced, type Table } from '@/lib/store/schema';

export type AnyRow = Record<string, string | number | null>;

/** A farm's rows as JSON, by table and id: as objects a big farm's would fill the memory. */
export type Copy = Map<Synced, Map<string, string>>;

const COLUMNS = Object.fromEntries(Object.entries(TABLES).map(([table, columns]) => [table, Object.keys(columns)]));
export const columnsOf = (table: Table) => COLUMNS[table]!;

/** A row as JSON, with its columns in one order, so that equal rows are equal texts. */
export function asText(table: Table, row: AnyRow) {
  const whole: AnyRow = {};
  for (const column of columnsOf(table)) whole[column] = row[column] ?? null;
  return JSON.stringify(whole);
}

/**
 * A row of which two sides hold different copies: what changed here since `was` stays, all else is as the other side
 * has it. Phones and service host settle every row with this one rule.
 */
export function merge(table: Table, was: AnyRow, mine: AnyRow, theirs: AnyRow): AnyRow {
  const isOurs = (column: string) => mine[column] !== was[column];
  const isBoths = (column: string) => isOurs(column) && theirs[column] !== was[column];
  const isPaidOurs = isOurs('paid') || isOurs('paidOn'); // one fact in two columns: a bill paid here, but on no day, is none
  const merged: AnyRow = {};
  for (const column of columnsOf(table)) {
    const ours = column === 'paid' || column === 'paidOn' ? isPaidOurs : isOurs(column);
    merged[column] = (ours ? mine : theirs)[column] ?? null;
  }
  // A running count: the lambs that two phones added both count.
  if (table === 'flock') merged.headCount = Math.max(0, heads(theirs) + heads(mine) - heads(was));
  if (table === 'animals' && isBoths('groupName'))
    merged.groupName = furtherAlong(mine.groupName ?? null, theirs.groupName ?? null);
  // An open stay has its list from the first on: who sends none doesn't know of it.
  if (table === 'grazing')
    merged.animalIds = merged.outOn ? null : (merged.animalIds ?? mine.animalIds ?? theirs.animalIds ?? null);
  // A contractor's job is sent from one phone while another links its bill: both stand in its details.
  if (table === 'field_jobs' && isBoths('details'))
    merged.details = mergeMembers(was.details, mine.details, theirs.details);
  return merged;
}

/** How far an animal has gone. */
const GONE: readonly unknown[] = ['on_farm', 'moved_off', 'dead'];

/**
 * Whether two copies under one id were made apart: each has the moment at which its own phone made it. A service host may
 * write that in another way, or keep it to the second alone.
 */
export function madeApart(one: AnyRow, other: AnyRow) {
  if (one.createdAt === other.createdAt) return false;
  const [mine, theirs] = [one, other].map(({ createdAt }) => Date.parse(String(createdAt))) as [number, number];
  const isExact = mine % 1000 && theirs % 1000;
  return isExact ? mine !== theirs : Math.abs(mine - theirs) >= 1000;
}

/**
 * Two copies of one thing that were made apart, where they first meet: the farm's stands, and what it lacks is filled from
 * here. One that was sold or died on either side is gone. A report that was taken back here is spent, and what truly happened
 * is owed anew, unless the cattle register has that already.
 */
export function meet(table: Table, mine: AnyRow, farms: AnyRow): AnyRow {
  const isBlank = (value: AnyRow[string] | undefined) => value === null || value === undefined || value === '';
  const met: AnyRow = {};
  for (const column of columnsOf(table))
    met[column] = (isBlank(farms[column]) && !isBlank(mine[column]) ? mine : farms)[column] ?? null;
  if (table === 'animals' && GONE.indexOf(mine.status) > GONE.indexOf(farms.status)) met.status = mine.status ?? null;
  if (table === 'reports' && mine.kind === TAKEN_BACK && !farms.reportedAt) met.kind = TAKEN_BACK;
  return met;
}

/**
 * Of two groups given apart. A phone moves cattle up by itself, and never into Breeding: so what a farmer decided on the
 * other one holds.
 */
function furtherAlong(mine: AnyRow[string], theirs: AnyRow[string]) {
  const place = (group: AnyRow[string]) => GROUPS.indexOf(group as CattleGroup);
  return place(mine) >= 0 && place(theirs) > place(mine) ? theirs : mine;
}

/** The same rule for each member of an object that is stored as text. */
function mergeMembers(...texts: (AnyRow[string] | undefined)[]) {
  const [was, mine, theirs] = texts.map((text) => readObject<Record<string, unknown>>(text as string | null));
  const merged = { ...theirs };
  for (const name of Object.keys({ ...was, ...mine })) if (!isSame(mine![name], was![name])) merged[name] = mine![name];
  return JSON.stringify(merged);
}

const heads = (row: AnyRow) => Number(row.headCount ?? 0);

export const sameRow = (table: Table, one: AnyRow, other: AnyRow) =>
  columnsOf(table).every((column) => one[column] === other[column]);
