import { isObject } from '@/lib/base/json';
import { write, type Db } from './db';
import { insertAll } from './rows';
import { TABLES, type Row, type Table } from './schema';

/** The columns that a row must bring: SQLite fills one that has a default by itself. */
const required = (table: Table) =>
  Object.entries(TABLES[table])
    .filter(([, type]) => /PRIMARY KEY|NOT NULL$/.test(type))
    .map(([column]) => column);

/** The row without objects, whose text SQLite would take for a value; null for what is no row. */
export function plainRow<Given extends object>(row: Given | null | undefined): Given | null {
  if (!isObject(row)) return null;
  if (!Object.values(row).some(isObject)) return row;
  return Object.fromEntries(Object.entries(row).filter(([, value]) => !isObject(value))) as Given;
}

/** The rows of what came from the service host that bring their id and every other required column. */
export function wholeRows<T extends Table>(table: T, rows: unknown) {
  const columns = required(table);
  const isWhole = (row: Record<string, unknown> | null) => row && columns.every((column) => row[column] != null);
  return Array.isArray(rows) ? (rows.map(plainRow).filter(isWhole) as Row<T>[]) : [];
}

/** Writes the whole ones of the rows that came from the service host over those with their ids, in silence. */
export const takeRows = (table: Table, rows: unknown, open?: Db) =>
  write((db) => insertAll(db, table, wholeRows(table, rows), 'INSERT OR REPLACE'), open);
