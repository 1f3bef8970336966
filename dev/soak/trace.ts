import type { DatabaseSyncInstance as Database } from '@photostructure/sqlite';
import { SYNCED, TABLES } from '@/lib/store/schema';
import { BUSINESS_KEYS, SETTING_KEYS } from '@/lib/store/settings';

type Value = string | number | null;
type Row = Record<string, Value>;

/** A cell that a farmer changed: on which phone, and from what. */
export type Change = { phone: string; was: Value | undefined; value: Value };

/** What the farmers of one farm did, to hold what the phones and the service host have in the end against. */
export type Book = {
  /** By table, id and column. */
  cells: Map<string, Change[]>;
  /** The heads that each sheep group must have; not a number where that can't be said. */
  heads: Map<string, number>;
  deleted: Set<string>;
};

export const newBook = (): Book => ({ cells: new Map(), heads: new Map(), deleted: new Set() });

/** A farm that had no code yet went into another, or got one of its own. What it had deleted says nothing of another's. */
export function moveInto(book: Book, from: Book, isOthers: boolean) {
  const rowOf = (cell: string) => cell.slice(0, cell.lastIndexOf(' '));
  for (const [cell, changes] of from.cells)
    if (!isOthers || !from.deleted.has(rowOf(cell)))
      book.cells.set(cell, [...(book.cells.get(cell) ?? []), ...changes]);
  for (const [id, heads] of from.heads) book.heads.set(id, heads);
  if (!isOthers) for (const id of from.deleted) book.deleted.add(id);
}

/** A phone's row has another id from now on: what its farmer did to it, and where it is named, goes by that. */
function rename({ cells }: Book, phone: string, table: string, from: string, to: string) {
  const named = (value: Value | undefined) =>
    typeof value === 'string' ? value.replace(/[^"]+/g, (part) => (part === from ? to : part)) : value;
  for (const [cell, changes] of [...cells]) {
    for (const change of changes)
      if (change.phone === phone) Object.assign(change, { was: named(change.was), value: named(change.value) });
    if (!cell.startsWith(`${table} ${from} `)) continue;
    const own = changes.filter((change) => change.phone === phone);
    const others = changes.filter((change) => change.phone !== phone);
    const next = `${table} ${to} ${cell.slice(cell.lastIndexOf(' ') + 1)}`;
    cells.set(next, [...(cells.get(next) ?? []), ...own]);
    if (others.length) cells.set(cell, others);
    else cells.delete(cell);
  }
}

/** Settings that travel as one block, of which the newer wins. */
const SETTINGS: string[] = [...SETTING_KEYS, ...BUSINESS_KEYS];

const TRACED = Object.fromEntries([...SYNCED, 'meta' as const].map((table) => [table, Object.keys(TABLES[table])]));

/** Made apart from the statements: a database that holds on to them is never let go of. */
const addTo = (touched: Set<string>) => (table: string, id: string) => void touched.add(`${table} ${id}`);
const addMove = (moves: Move[]) => (table: string, from: string, to: string) => void moves.push({ table, from, to });

type Move = { table: string; from: string; to: string };

/** Reads after each save which cells of a phone's database it changed. */
export function trace(db: Database, phoneNow: () => string) {
  const touched = new Set<string>();
  const known = new Map<string, Row>();
  const rowOf = Object.fromEntries(
    Object.entries(TRACED).map(([table, [key]]) => [table, db.prepare(`SELECT * FROM ${table} WHERE ${key} = ?`)]),
  );
  const deletes = db.prepare('SELECT 1 FROM pending_deletes WHERE tbl = ? AND id = ?');
  const moves: Move[] = [];
  db.function('touched', addTo(touched));
  db.function('moved', addMove(moves));
  for (const [table, [key]] of Object.entries(TRACED))
    for (const [event, row] of [
      ['INSERT', 'NEW'],
      ['UPDATE', 'NEW'],
      ['DELETE', 'OLD'],
    ])
      db.exec(`CREATE TEMP TRIGGER traced_${table}_${event} AFTER ${event} ON main.${table}
        BEGIN SELECT touched('${table}', ${row}.${key}); END`);
  for (const table of SYNCED)
    db.exec(`CREATE TEMP TRIGGER traced_${table}_MOVE AFTER UPDATE OF id ON main.${table} WHEN OLD.id <> NEW.id
      BEGIN SELECT moved('${table}', OLD.id, NEW.id); END`);

  return {
    undone() {
      touched.clear();
      moves.length = 0;
    },
    /** A save is done: the farmer's own goes into the book, a run's is only taken note of. */
    done(book: Book, isFarmers: boolean) {
      const phone = phoneNow();
      for (const { table, from, to } of moves.splice(0)) {
        known.delete(`${table} ${from}`);
        rename(book, phone, table, from, to);
      }
      for (const key of touched) {
        const space = key.indexOf(' ');
        const [table, id] = [key.slice(0, space), key.slice(space + 1)];
        const was = known.get(key);
        const row = rowOf[table]!.get(id) as Row | undefined;
        if (row) known.set(key, row);
        else known.delete(key);
        if (table === 'meta') {
          if (isFarmers && SETTINGS.includes(id))
            note(book, phone, key, 'value', was?.value || null, row?.value || null);
        } else if (!row) {
          if (was && deletes.get(table, id)) book.deleted.add(key);
        } else if (isFarmers) {
          for (const column of TRACED[table]!) note(book, phone, key, column, was?.[column], row[column]!);
          if (table === 'flock') count(book, id, Number(row.headCount), Number(was?.headCount ?? 0));
        }
      }
      touched.clear();
    },
  };
}

/** Two phones may empty a small group at once, and it never falls below none: nobody can say what it must have then. */
const SMALL = 100;

const count = ({ heads }: Book, id: string, now: number, was: number) =>
  heads.set(id, now < SMALL ? NaN : (heads.get(id) ?? 0) + now - was);

function note({ cells }: Book, phone: string, key: string, column: string, was: Value | undefined, value: Value) {
  if (value === was) return;
  const cell = `${key} ${column}`;
  const changes = cells.get(cell);
  if (changes) changes.push({ phone, was, value });
  else cells.set(cell, [{ phone, was, value }]);
}

/** Whether a cell may hold this in the end: the last that one of the phones gave it, and no other has changed since. */
export function mayBe(changes: Change[], value: Value) {
  const last = new Map(changes.map((change) => [change.phone, change]));
  return [...last.values()].some((change) => {
    if (change.value !== value) return false;
    // Few cells hold the same value twice; where one does, nobody can tell which of the two was changed.
    if (changes.filter((other) => other.value === value).length > 1) return true;
    return !changes.some((other) => other.phone !== change.phone && other.was === value);
  });
}
