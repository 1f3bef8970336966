import { select, type Db } from './db';
import { metaTexts, setMetaText } from './meta';
import { update } from './rows';
import { SYNCED, TABLES, type Synced, type Table } from './schema';

/** The columns in which other records name an animal or a field, and those that list several as JSON. */
const NAMED = {
  animals: { one: ['animalId', 'aboutId'], several: 'animalIds' },
  fields: { one: ['fieldId', 'aboutId'], several: 'fieldIds' },
} as const;

/** This phone's settings that name records. */
const SETTINGS = ['weighing', 'snoozed_reminders', 'uploadFile'] as const;

type Ids = ReadonlyMap<string, string>;

/**
 * Gives animals or fields other ids, and has all that was recorded of them follow: also the records whose own ids begin
 * with theirs, unless one `keeps` its id. Gives the ids that those had.
 */
export async function giveNewIds(
  db: Db,
  table: keyof typeof NAMED,
  ids: Ids,
  keeps: (table: Synced, id: string) => boolean,
) {
  const { one, several } = NAMED[table];
  await setIds(db, table, ids);
  const all = new Map(ids);
  const had: { table: Synced; id: string }[] = [];
  for (const other of SYNCED) {
    const renamed = new Map<string, string>();
    const rename = (id: string, was: string, now: string) => {
      if (!keeps(other, id))
        renamed.set(
          id,
          id.replace(was, () => now),
        );
    };
    for (const column of one) {
      if (!(column in TABLES[other])) continue;
      for (const { id, was, now } of await namedAfter(db, other, column, ids)) rename(id, was, now);
      await db.run(`${NEW_IDS} UPDATE ${other} SET ${column} = now FROM new_ids WHERE ${column} = was`, asJson(ids));
    }
    if (several in TABLES[other]) await changeLists(db, other, several, ids);
    await setIds(db, other, renamed);
    for (const [id, now] of renamed) {
      all.set(id, now);
      had.push({ table: other, id });
    }
  }
  for (const [key, text] of Object.entries(await metaTexts(SETTINGS, db)))
    await setMetaText(key as (typeof SETTINGS)[number], inText(text, all), db);
  return had;
}

const asJson = (ids: Ids) => JSON.stringify(Object.fromEntries(ids));

/** Written down first, or SQLite goes through all of it for each row of a table without an index. */
const NEW_IDS = 'WITH new_ids AS MATERIALIZED (SELECT key AS was, value AS now FROM json_each(?))';

const namedAfter = (db: Db, table: Synced, column: string, ids: Ids) =>
  select<{ id: string; was: string; now: string }>(
    db,
    `${NEW_IDS} SELECT id, was, now FROM new_ids, ${table} WHERE ${column} = was AND INSTR(id, was)`,
    asJson(ids),
  );

/** In two steps: one row's new id may be another's old one. */
async function setIds(db: Db, table: Table, ids: Ids) {
  if (!ids.size) return;
  await db.run(`UPDATE ${table} SET id = '>' || value FROM json_each(?) WHERE ${table}.id = key`, asJson(ids));
  await db.run(`UPDATE OR REPLACE ${table} SET id = SUBSTR(id, 2) WHERE id GLOB '>*'`);
}

async function changeLists(db: Db, table: Synced, column: string, ids: Ids) {
  const rows = await select<{ id: string; list: string }>(
    db,
    `SELECT id, ${column} AS list FROM ${table} WHERE ${column} IS NOT NULL`,
  );
  for (const { id, list } of rows) {
    const next = inText(list, ids);
    if (next !== list) await update(db, table, id, { [column]: next });
  }
}

/** JSON with the new ids in it, also where one stands in a screen's address. */
const inText = (json: string, ids: Ids) => json.replace(/[^"\\/?&=]+/g, (part) => ids.get(part) ?? part);
