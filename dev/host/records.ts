import type { DatabaseSyncInstance as HostDb } from '@photostructure/sqlite';
import { columnsOf, merge, type AnyRow } from '@/lib/link/merge';
import type { RowRef } from '@/lib/link/messages';
import { SYNCED, type Synced } from '@/lib/store/schema';

/**
 * The records of each farm, every version of every row, so that the host knows what a phone's changes were made on.
 * A farm's `revision` counts its changes; a pull is numbered by the revision that it shows.
 */
export const RECORD_TABLES = `
  CREATE TABLE IF NOT EXISTS revisions (farm TEXT PRIMARY KEY, revision INTEGER NOT NULL) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS records (farm TEXT, tbl TEXT, id TEXT, revision INTEGER, row TEXT NOT NULL,
    PRIMARY KEY (farm, tbl, id)) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS old_records (farm TEXT, tbl TEXT, id TEXT, revision INTEGER, row TEXT NOT NULL,
    PRIMARY KEY (farm, tbl, id, revision)) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS deleted (farm TEXT, tbl TEXT, id TEXT, PRIMARY KEY (farm, tbl, id)) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS served (farm TEXT, phone TEXT, revision INTEGER, PRIMARY KEY (farm, phone, revision)) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS pushed (farm TEXT, phone TEXT, tbl TEXT, revision INTEGER, lacked TEXT, differed TEXT,
    PRIMARY KEY (farm, phone, tbl)) WITHOUT ROWID;
`;

/** A farm's rows of one kind: id to the row's text. */
type Rows = Map<string, string>;

export const revisionOf = (db: HostDb, farm: string) =>
  (db.prepare('SELECT revision FROM revisions WHERE farm = ?').get(farm) as { revision: number } | undefined)
    ?.revision ?? 1;

const isSynced = (table: string): table is Synced => (SYNCED as readonly string[]).includes(table);

/** A row's text, with its columns in one order, so that equal rows are equal texts. A photo's file stays on its phone. */
const asText = (table: Synced, row: AnyRow) =>
  JSON.stringify(
    Object.fromEntries(
      columnsOf(table).map((column) => [column, column === 'photoUri' ? null : (row[column] ?? null)]),
    ),
  );

function rowsOf(db: HostDb, farm: string, table: Synced): Rows {
  const found = db.prepare('SELECT id, row FROM records WHERE farm = ? AND tbl = ?').all(farm, table);
  return new Map((found as { id: string; row: string }[]).map(({ id, row }) => [id, row]));
}

const deletedOf = (db: HostDb, farm: string) =>
  db.prepare('SELECT tbl AS "table", id FROM deleted WHERE farm = ?').all(farm) as RowRef[];

/** Writes rows as they are, over older versions: what the host itself adds to a farm comes this way too. */
export function writeRecords(db: HostDb, farm: string, table: Synced, rows: Iterable<AnyRow>) {
  const revision = revisionOf(db, farm) + 1;
  const write = writer(db, farm, table, revision);
  let count = 0;
  for (const row of rows) {
    write(String(row.id), asText(table, row));
    count++;
  }
  if (count) setRevision(db, farm, revision);
}

function writer(db: HostDb, farm: string, table: Synced, revision: number) {
  const keepOld = db.prepare(
    'INSERT OR IGNORE INTO old_records SELECT * FROM records WHERE farm = ? AND tbl = ? AND id = ? AND revision < ?',
  );
  const write = db.prepare('INSERT OR REPLACE INTO records VALUES (?, ?, ?, ?, ?)');
  return (id: string, text: string) => {
    keepOld.run(farm, table, id, revision);
    write.run(farm, table, id, revision, text);
  };
}

const setRevision = (db: HostDb, farm: string, revision: number) =>
  db.prepare('INSERT OR REPLACE INTO revisions VALUES (?, ?)').run(farm, revision);

/** Deleted ids are kept for good, so that no phone brings a row back. */
export function forget(db: HostDb, farm: string, items: RowRef[]) {
  const remember = db.prepare('INSERT OR IGNORE INTO deleted VALUES (?, ?, ?)');
  const remove = db.prepare('DELETE FROM records WHERE farm = ? AND tbl = ? AND id = ?');
  for (const { table, id } of items) {
    if (!isSynced(table)) continue;
    remember.run(farm, table, id);
    remove.run(farm, table, id);
  }
}

/** The whole farm, numbered, so that the phone can say at its next push which pull it took in last. */
export function pull(db: HostDb, farm: string, phone: string) {
  const data: Record<string, unknown> = { tombstones: deletedOf(db, farm) };
  for (const table of SYNCED) data[table] = [...rowsOf(db, farm, table).values()].map((text) => JSON.parse(text));
  return { data, number: serve(db, farm, phone) };
}

/** Remembers what this phone has been shown. */
export function serve(db: HostDb, farm: string, phone: string) {
  const revision = revisionOf(db, farm);
  db.prepare('INSERT OR IGNORE INTO served VALUES (?, ?, ?)').run(farm, phone, revision);
  return revision;
}

/**
 * Takes in a phone's rows. Of a row that the host holds too, only what changed on the phone since its earlier copy is
 * taken; a row of which no earlier copy on this phone is known stays as it is here, else a phone put back from an old
 * backup would undo everyone's work.
 */
export function push(db: HostDb, farm: string, phone: string, data: Record<string, AnyRow[]>, taken?: number) {
  const revision = revisionOf(db, farm) + 1;
  const gone = new Set(deletedOf(db, farm).map(({ table, id }) => `${table} ${id}`));
  const served = (
    db.prepare('SELECT revision FROM served WHERE farm = ? AND phone = ? ORDER BY revision').all(farm, phone) as {
      revision: number;
    }[]
  ).map((item) => item.revision);
  let upserted = 0;
  for (const table of SYNCED) {
    const rows = Array.isArray(data[table]) ? data[table].filter((row) => typeof row?.id === 'string') : [];
    const held = rowsOf(db, farm, table);
    const known = earlierCopies(db, farm, phone, table, served, taken);
    const write = writer(db, farm, table, revision);
    const lacked = new Set(held.keys());
    const differed: Record<string, string> = {};
    for (const row of rows) {
      const id = String(row.id);
      if (gone.has(`${table} ${id}`)) continue;
      lacked.delete(id);
      const text = asText(table, row);
      const here = held.get(id);
      if (text === here && table !== 'flock') continue; // two phones' lambs may make the same count, and still both count
      const was = here === undefined ? undefined : known(id);
      const next =
        here === undefined
          ? text
          : was === undefined
            ? here
            : asText(table, merge(table, JSON.parse(was), JSON.parse(text), JSON.parse(here)));
      if (next !== here) {
        write(id, next);
        upserted++;
      }
      if (next !== text) differed[id] = text;
    }
    db.prepare('INSERT OR REPLACE INTO pushed VALUES (?, ?, ?, ?, ?, ?)').run(
      farm,
      phone,
      table,
      revision,
      JSON.stringify([...lacked]),
      JSON.stringify(differed),
    );
  }
  // Also where nothing changed: a pull served from now on must not pass for one served before this push.
  setRevision(db, farm, revision);
  db.prepare('DELETE FROM served WHERE farm = ? AND phone = ?').run(farm, phone);
  return { upserted };
}

/** What a phone's copy of a row was before it changed it: the pull that it took in since its last push, else that push. */
function earlierCopies(
  db: HostDb,
  farm: string,
  phone: string,
  table: Synced,
  served: number[],
  taken: number | undefined,
) {
  const at = db.prepare(
    `SELECT row FROM (SELECT revision, row FROM records WHERE farm = ?1 AND tbl = ?2 AND id = ?3
       UNION ALL SELECT revision, row FROM old_records WHERE farm = ?1 AND tbl = ?2 AND id = ?3)
     WHERE revision <= ?4 ORDER BY revision DESC LIMIT 1`,
  );
  const versionAt = (id: string, revision: number) =>
    (at.get(farm, table, id, revision) as { row: string } | undefined)?.row;
  const last = db
    .prepare('SELECT revision, lacked, differed FROM pushed WHERE farm = ? AND phone = ? AND tbl = ?')
    .get(farm, phone, table) as { revision: number; lacked: string; differed: string } | undefined;
  const lacked = new Set<string>(last ? JSON.parse(last.lacked) : []);
  const differed: Record<string, string> = last ? JSON.parse(last.differed) : {};
  const inLastPush = (id: string) =>
    last && !lacked.has(id) ? (differed[id] ?? versionAt(id, last.revision)) : undefined;
  return (id: string) => {
    const had = taken !== undefined && served.includes(taken) ? versionAt(id, taken) : inLastPush(id);
    if (had !== undefined) return had;
    // Not there then: it came with a pull that the phone took in half-way, as when it was closed.
    for (const revision of served) {
      const version = versionAt(id, revision);
      if (version !== undefined) return version;
    }
    return undefined;
  };
}
