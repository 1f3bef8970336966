import { watched } from '@/lib/base/watched';
import { openFile, type Handle, type Value } from '@/lib/device/sqlite';
import { gate, type Gate } from './gate';
import { migrate } from './migrate';

declare global {
  /** Called after every save that changed the farm's records; the sync puts itself here. */
  var __tavrelOnChange: (() => void) | undefined;
}

/**
 * What a save works with. `changed` asks for the change notice once the save is done. `note` runs a statement as `run`
 * does, but what it writes is no change that a screen would follow.
 */
export type Db = Handle & { changed(): void; note: Handle['run'] };

let opening: Promise<Gate> | undefined;
let hasFailed = false;

/** The farm's one database: opened and brought up to date once, however many ask. A failed opening is tried again. */
export function getDb(): Promise<Gate> {
  return (opening ??= open().catch((error) => {
    opening = undefined;
    hasFailed = true;
    throw error;
  }));
}

async function open() {
  const file = await openFile('tavrel.db');
  try {
    await migrate(file);
  } catch (error) {
    await file.close().catch(() => {}); // else the next opening finds it taken
    throw error;
  }
  if (hasFailed) revision.set(revision.get() + 1); // for the screens that couldn't read
  hasFailed = false;
  return gate(file);
}

/** Lets go of the open file, so that a test can begin on another. */
export const leaveDb = () => void (opening = undefined);

/** Moves with every transaction that changed a row, whoever wrote it: open screens then read anew (`follow`). */
export const revision = watched(0);

/** Tells the sync that the farm's records changed; it starts on its own and nothing waits for it. */
export const notifyChange = () => globalThis.__tavrelOnChange?.();

/** One transaction, announced only if something inside called `db.changed()`; given an open `db`, a part of that save. */
export async function write<T>(work: (db: Db) => Promise<T>, open?: Db): Promise<T> {
  if (open) return work(open);
  let notice = false;
  let rows = 0;
  const gate = await getDb();
  const result = await gate.write(({ all, run: note }) => {
    const run: Handle['run'] = async (sql, ...values) => {
      const changed = await note(sql, ...values);
      rows += changed;
      return changed;
    };
    return work({ all, run, note, changed: () => void (notice = true) });
  });
  if (rows) revision.set(revision.get() + 1);
  if (notice) notifyChange();
  return result;
}

/** One transaction, then one change notice. */
export const save = <T>(work: (db: Db) => Promise<T>, open?: Db) => write((db) => (db.changed(), work(db)), open);

/** All rows of a query: as part of the open save where one is given. */
export const select = async <Row>(open: Db | undefined, sql: string, ...values: Value[]) =>
  (open ?? (await getDb())).all<Row>(sql, ...values);

export const selectOne = async <Row>(open: Db | undefined, sql: string, ...values: Value[]) =>
  (await select<Row>(open, sql, ...values))[0];
