import { write, type Db } from './db';
import { replace } from './rows';
import { TABLES, type Row, type Table } from './schema';

/** The columns that a row must bring: SQLite fills one that has a default by itself. */
const required = (table: Table) =>
  Object.entries(TABLES[table])
    .filter(([, type]) => /PRIMARY KEY|NOT NULL$/.test(type))
    .map(([column]) => column);

/**
 * Writes rows that came from the service host over those with their ids, in silence. One that lacks its id or another
 * required column is passed over; anything but a list holds none.
 */
export const takeRows = (table: Table, rows: unknown, open?: Db) =>
  write(async (db) => {
    const columns = required(table);
    const isWhole = (row: unknown): row is Row<Table> =>
      typeof row === 'object' &&
      row !== null &&
      columns.every((column) => (row as Record<string, unknown>)[column] != null);
    for (const row of Array.isArray(rows) ? rows.filter(isWhole) : []) await replace(db, table, row);
  }, open);
