import { isNumber, isObject, listOf } from '@/lib/base/json';
import { write, type Db } from './db';
import { insertAll } from './rows';
import { TABLES, type Row, type Table } from './schema';

/** The columns that a row must bring: SQLite fills one that has a default by itself. */
const required = (table: Table) =>
  Object.entries(TABLES[table])
    .filter(([, type]) => /PRIMARY KEY|NOT NULL$/.test(type))
    .map(([column]) => column);

/**
 * What came for a column, as the column holds it: "950.00" is 950. Null where it came empty, and undefined for what doesn't
 * belong there, as words in a number's column or an object.
 */
export function fitting(type: string, value: unknown): string | number | null | undefined {
  if (value === null || value === undefined) return null;
  if (isObject(value)) return undefined;
  if (type.startsWith('TEXT')) return String(value);
  const number = value === '' ? NaN : Number(value);
  return isNumber(number) ? number : undefined;
}

/** What came without objects, whose text SQLite would take for a value; null for what is no row. */
export function plainRow<Given extends object>(row: Given | null | undefined): Given | null {
  if (!isObject(row)) return null;
  if (!Object.values(row).some(isObject)) return row;
  return Object.fromEntries(Object.entries(row).filter(([, value]) => !isObject(value))) as Given;
}

/** A row that came from the service host, without what doesn't belong in its columns; null for what is no row. */
export function readRow<T extends Table>(table: T, row: unknown): Partial<Row<T>> | null {
  if (!isObject(row)) return null;
  const came = row as Record<string, unknown>;
  const types: Record<string, string> = TABLES[table];
  let read = came; // most rows are as they should be, and there are many
  for (const column in types) {
    const value = fitting(types[column]!, came[column]) ?? null;
    if (value === (came[column] ?? null)) continue;
    if (read === came) read = { ...came };
    read[column] = value;
  }
  return read as Partial<Row<T>>;
}

/** The rows of what came from the service host that bring their id and every other required column. */
export function wholeRows<T extends Table>(table: T, rows: unknown) {
  const columns = required(table) as (keyof Row<T>)[];
  const isWhole = (row: Partial<Row<T>> | null): row is Row<T> =>
    !!row && columns.every((column) => row[column] != null);
  return listOf(rows)
    .map((row) => readRow(table, row))
    .filter(isWhole);
}

/** Writes the whole ones of the rows that came from the service host over those with their ids, in silence. */
export const takeRows = (table: Table, rows: unknown, open?: Db) =>
  write((db) => insertAll(db, table, wholeRows(table, rows), 'INSERT OR REPLACE'), open);
