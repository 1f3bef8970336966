import type { Value } from '@/lib/device/sqlite';
import { save, write, type Db } from './db';
import { TABLES, type Row, type Table } from './schema';

/** A row to write: columns that may be empty can be left out. */
export type NewRow<T extends Table> = { [C in keyof Row<T> as null extends Row<T>[C] ? C : never]?: Row<T>[C] } & {
  [C in keyof Row<T> as null extends Row<T>[C] ? never : C]: Row<T>[C];
};

const statements = new Map<string, string>();

function insertSql(how: string, table: Table) {
  const key = how + table;
  let sql = statements.get(key);
  if (!sql) {
    const columns = Object.keys(TABLES[table]);
    sql = `${how} INTO ${table} (${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')})`;
    statements.set(key, sql);
  }
  return sql;
}

const valuesOf = (table: Table, row: object) =>
  Object.keys(TABLES[table]).map((column) => (row as Record<string, Value | undefined>)[column] ?? null);

/** Writes a new row; columns that may be empty can be left out. */
export const insert = <T extends Table>(db: Db, table: T, row: NewRow<T>) =>
  db.run(insertSql('INSERT', table), ...valuesOf(table, row));

/** Writes a row over the one with its id, if there is one. */
export const replace = <T extends Table>(db: Db, table: T, row: NewRow<T>) =>
  db.run(insertSql('INSERT OR REPLACE', table), ...valuesOf(table, row));

/** Writes a row unless one with its id is there; says how many it wrote. */
export const insertIfNew = <T extends Table>(db: Db, table: T, row: NewRow<T>) =>
  db.run(insertSql('INSERT OR IGNORE', table), ...valuesOf(table, row));

/** Writes many new rows in one statement. */
export async function insertAll<T extends Table>(db: Db, table: T, rows: readonly NewRow<T>[], how = 'INSERT') {
  if (!rows.length) return;
  const columns = Object.keys(TABLES[table]);
  await db.run(
    `${how} INTO ${table} (${columns.join(', ')})
     SELECT ${columns.map((_, i) => `value ->> ${i}`).join(', ')} FROM json_each(?)`,
    JSON.stringify(rows.map((row) => valuesOf(table, row))),
  );
}

/** Changes the given columns of one row; says how many rows it found. */
export const update = <T extends Table>(db: Db, table: T, id: string, change: Partial<Row<T>>) =>
  updateAll(db, table, [id], change);

/** Changes the given columns of every listed row in one statement; says how many rows it found. */
export async function updateAll<T extends Table>(db: Db, table: T, ids: readonly string[], change: Partial<Row<T>>) {
  const columns = Object.keys(TABLES[table]).filter((column) => column in change);
  if (!columns.length) return 0;
  const values = columns.map((column) => (change as Record<string, Value | undefined>)[column] ?? null);
  return db.run(
    `UPDATE ${table} SET ${columns.map((column) => `${column} = ?`).join(', ')}
     WHERE id IN (SELECT value FROM json_each(?))`,
    ...values,
    JSON.stringify(ids),
  );
}

/** One save that changes every listed row, none for an empty list; says how many ids it was given. */
export async function saveMany<T extends Table>(table: T, ids: readonly string[], change: Partial<Row<T>>, open?: Db) {
  if (ids.length) await save((db) => updateAll(db, table, ids, change), open);
  return ids.length;
}

/** Deletes a row and remembers to tell the service host, so that no other phone brings it back. Gives no notice. */
export const forgetRow = (table: Table, id: string, open?: Db) =>
  write(async (db) => {
    await db.run(`DELETE FROM ${table} WHERE id = ?`, id);
    await db.run('INSERT OR IGNORE INTO pending_deletes (tbl, id) VALUES (?, ?)', table, id);
  }, open);
