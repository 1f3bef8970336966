import type { RowRef } from '@/lib/link/sync/farmRecords';
import { asText, madeApart, merge, type AnyRow } from '@/lib/link/sync/merge';
import { SYNCED, type Synced } from '@/lib/store/schema';
import type { HostDb } from './host';

/**
 * The records of each farm, every version of every row, so that the host knows what a phone's changes were made on.
 * A farm's `revision` counts its changes; a pull is numbered by the revision that it shows. Of a phone's last push it is
 * kept which rows it `lacked` of those held then, and which `differed` from what was held after it.
 */
export const RECORD_TABLES = `
  CREATE TABLE IF NOT EXISTS revisions (farm TEXT PRIMARY KEY, revision INTEGER NOT NULL) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS records (farm TEXT, tbl TEXT, id TEXT, revision INTEGER, row TEXT NOT NULL,
    PRIMARY KEY (farm, tbl, id)) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS old_records (farm TEXT, tbl TEXT, id TEXT, revision INTEGER, row TEXT NOT NULL,
    PRIMARY KEY (farm, tbl, id, revision)) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS deleted (farm TEXT, tbl TEXT, id TEXT, PRIMARY KEY (farm, tbl, id)) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS served (farm TEXT, phone TEXT, revision INTEGER, PRIMARY KEY (farm, phone, revision)) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS pushes (farm TEXT, phone TEXT, revision INTEGER, taken INTEGER, lacked TEXT, differed TEXT,
    PRIMARY KEY (farm, phone)) WITHOUT ROWID;
`;

const revisionOf = (db: HostDb, farm: string) =>
  (db.prepare('SELECT revision FROM revisions WHERE farm = ?').get(farm) as { revision: number } | undefined)
    ?.revision ?? 1;

const setRevision = (db: HostDb, farm: string, revision: number) =>
  db.prepare('INSERT OR REPLACE INTO revisions VALUES (?, ?)').run(farm, revision);

const isSynced = (table: string): table is Synced => (SYNCED as readonly string[]).includes(table);

/** A row's text. A photo's file stays on its phone. */
const textOf = (table: Synced, row: AnyRow) => asText(table, row.photoUri ? { ...row, photoUri: null } : row);

/** The farm's rows as texts, by table and id. */
function rowsOf(db: HostDb, farm: string) {
  const rows = new Map<string, Map<string, string>>(SYNCED.map((table) => [table, new Map()]));
  const found = db.prepare('SELECT tbl, id, row FROM records WHERE farm = ?').all(farm);
  for (const { tbl, id, row } of found as { tbl: string; id: string; row: string }[]) rows.get(tbl)?.set(id, row);
  return rows;
}

const deletedOf = (db: HostDb, farm: string) =>
  db.prepare('SELECT tbl AS "table", id FROM deleted WHERE farm = ?').all(farm) as RowRef[];

/** Gives a function that writes a row of the next revision, over the older version. */
function writer(db: HostDb, farm: string, revision: number) {
  const keepOld = db.prepare(
    'INSERT OR IGNORE INTO old_records SELECT * FROM records WHERE farm = ? AND tbl = ? AND id = ? AND revision < ?',
  );
  const write = db.prepare('INSERT OR REPLACE INTO records VALUES (?, ?, ?, ?, ?)');
  return (table: Synced, id: string, text: string) => {
    keepOld.run(farm, table, id, revision);
    write.run(farm, table, id, revision, text);
  };
}

/** Writes rows as they are: what the host itself adds to a farm comes this way. */
export function writeRecords(db: HostDb, farm: string, table: Synced, rows: readonly AnyRow[]) {
  const revision = revisionOf(db, farm) + 1;
  const write = writer(db, farm, revision);
  for (const row of rows) write(table, String(row.id), textOf(table, row));
  setRevision(db, farm, revision);
}

/** Deleted ids are kept for good, so that no phone brings a row back. */
export function forget(db: HostDb, farm: string, items: readonly RowRef[]) {
  const remember = db.prepare('INSERT OR IGNORE INTO deleted VALUES (?, ?, ?)');
  const remove = db.prepare('DELETE FROM records WHERE farm = ? AND tbl = ? AND id = ?');
  for (const { table, id } of items) {
    if (!isSynced(table)) continue;
    remember.run(farm, table, id);
    remove.run(farm, table, id);
  }
}

/**
 * What the phone lacks of the farm, numbered, so that it can say at its next push which pull it took in last. Its last
 * push said what it has; a phone that never pushed gets every row, and so does any that is to have `all`.
 */
export function pull(db: HostDb, farm: string, phone: string, all = false) {
  const last = all ? undefined : lastPush(db, farm, phone);
  const others = new Set<string>(last && [...JSON.parse(last.lacked), ...Object.keys(JSON.parse(last.differed))]);
  const data: Record<string, unknown> = { tombstones: deletedOf(db, farm) };
  for (const table of SYNCED) data[table] = [];
  const found = db.prepare('SELECT tbl, id, revision, row FROM records WHERE farm = ?').all(farm);
  for (const { tbl, id, revision, row } of found as Stored[])
    if (!last || revision > last.revision || others.has(`${tbl} ${id}`)) (data[tbl] as unknown[]).push(JSON.parse(row));
  return { data, number: serve(db, farm, phone) };
}

type Stored = { tbl: string; id: string; revision: number; row: string };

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
  const write = writer(db, farm, revision);
  const known = earlierCopies(db, farm, phone, taken);
  const gone = new Set(deletedOf(db, farm).map(({ table, id }) => `${table} ${id}`));
  const lacked: string[] = [];
  const differed: Record<string, string> = {};
  let upserted = 0;
  for (const [table, held] of rowsOf(db, farm) as Map<Synced, Map<string, string>>) {
    for (const row of Array.isArray(data[table]) ? data[table] : []) {
      if (typeof row?.id !== 'string' || gone.has(`${table} ${row.id}`)) continue;
      const { id } = row;
      const text = textOf(table, row);
      const here = held.get(id);
      held.delete(id);
      if (text === here && table !== 'flock') continue; // two phones' lambs may make the same count, and still both count
      const next = here === undefined ? text : settle(table, known(table, id), text, here);
      if (next !== here) {
        write(table, id, next);
        upserted++;
      }
      if (next !== text) differed[`${table} ${id}`] = text;
    }
    for (const id of held.keys()) lacked.push(`${table} ${id}`);
  }
  // A revision of its own, even where nothing changed: no pull served from now on may pass for one served before.
  setRevision(db, farm, revision);
  db.prepare('DELETE FROM served WHERE farm = ? AND phone = ?').run(farm, phone);
  db.prepare('INSERT OR REPLACE INTO pushes VALUES (?, ?, ?, ?, ?, ?)').run(
    farm,
    phone,
    revision,
    taken ?? null,
    JSON.stringify(lacked),
    JSON.stringify(differed),
  );
  return { upserted };
}

/** A row of the phone's own making is no change of the one that the host got first under that id. */
function settle(table: Synced, earlier: string | undefined, text: string, here: string) {
  if (!earlier) return here;
  const [was, mine, held] = [earlier, text, here].map((row) => JSON.parse(row) as AnyRow) as [AnyRow, AnyRow, AnyRow];
  return madeApart(was, held) || madeApart(mine, held) ? here : textOf(table, merge(table, was, mine, held));
}

type Push = { revision: number; taken: number | null; lacked: string; differed: string };

const lastPush = (db: HostDb, farm: string, phone: string) =>
  db.prepare('SELECT * FROM pushes WHERE farm = ? AND phone = ?').get(farm, phone) as Push | undefined;

/** What a phone's copy of a row was before it changed it: as in the pull that it took in since its last push, else as in that push. */
function earlierCopies(db: HostDb, farm: string, phone: string, taken: number | undefined) {
  const served = db
    .prepare('SELECT revision FROM served WHERE farm = ? AND phone = ? ORDER BY revision')
    .all(farm, phone)
    .map(({ revision }: { revision: number }) => revision);
  const at = db.prepare(
    `SELECT row FROM (SELECT revision, row FROM records WHERE farm = ?1 AND tbl = ?2 AND id = ?3
       UNION ALL SELECT revision, row FROM old_records WHERE farm = ?1 AND tbl = ?2 AND id = ?3)
     WHERE revision <= ?4 ORDER BY revision DESC LIMIT 1`,
  );
  const versionAt = (table: Synced, id: string, revision: number) =>
    (at.get(farm, table, id, revision) as { row: string } | undefined)?.row;

  const last = lastPush(db, farm, phone);
  const lacked = new Set<string>(last ? JSON.parse(last.lacked) : []);
  const differed: Record<string, string> = last ? JSON.parse(last.differed) : {};
  const inLastPush = (table: Synced, id: string) => {
    const key = `${table} ${id}`;
    return last && !lacked.has(key) ? (differed[key] ?? versionAt(table, id, last.revision)) : undefined;
  };
  // It names the pull that it took in last. One that names an older pull was put back from a backup, and one that names
  // none any more begins anew.
  const hasNoNewer = last && (last.taken ?? undefined) === taken;
  const hadThen = (table: Synced, id: string) =>
    hasNoNewer ? inLastPush(table, id) : taken === undefined ? undefined : versionAt(table, id, taken);

  return (table: Synced, id: string) => {
    const had = hadThen(table, id);
    if (had !== undefined) return had;
    // Not there then: it came with a pull that the phone took in half-way, as when it was closed.
    for (const revision of served) {
      const version = versionAt(table, id, revision);
      if (version !== undefined) return version;
    }
    return undefined;
  };
}
