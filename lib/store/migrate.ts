import type { Handle } from '@/lib/device/sqlite';
import { listWhoWentIn } from './land/stayLists';
import { INDEXES, KEYS, SYNCED, TABLE_NAMES, TABLES, type Table } from './schema';

/**
 * Brings the file up to this version, from any older one and from wherever an earlier try was cut off. All or nothing:
 * tables and columns are only ever added, and a file that can't be read is an error, never an empty farm.
 */
export async function migrate(db: Handle) {
  await db.all('PRAGMA journal_mode = WAL');
  await db.run('BEGIN IMMEDIATE');
  try {
    await addWhatIsMissing(db);
    await mendOldRows(db);
    await db.run('COMMIT');
  } catch (error) {
    await db.run('ROLLBACK').catch(() => {});
    throw error;
  }
}

async function addWhatIsMissing(db: Handle) {
  const found = await db.all<{ name: string; sql: string | null; columns: string }>(
    `SELECT name, sql, (SELECT group_concat(name) FROM pragma_table_info(m.name)) AS columns FROM sqlite_master m
     WHERE type IN ('table', 'index')`,
  );
  const columnsOf = new Map(found.map((item) => [item.name, item.columns?.split(',') ?? []]));
  for (const table of TABLE_NAMES) {
    const wanted = Object.entries(TABLES[table]);
    const present = columnsOf.get(table);
    if (!present) {
      const parts = wanted.map(([column, type]) => `${column} ${type}`);
      if (KEYS[table]) parts.push(`PRIMARY KEY (${KEYS[table]})`);
      await db.run(`CREATE TABLE ${table} (${parts.join(', ')})`);
    } else {
      for (const [column, type] of wanted)
        if (!present.includes(column)) await db.run(`ALTER TABLE ${table} ADD COLUMN ${column} ${type}`);
    }
  }
  const sqlOf = new Map(found.map(({ name, sql }) => [name, sql]));
  for (const [index, on] of Object.entries(INDEXES)) {
    const sql = `CREATE INDEX ${index} ON ${on}`;
    if (sqlOf.get(index) === sql) continue;
    if (sqlOf.has(index)) await db.run(`DROP INDEX ${index}`); // an older one serves no query any more
    await db.run(sql);
  }
}

/** Rows written by older versions, or by other phones that still run one. */
async function mendOldRows(db: Handle) {
  await emptyAllWords(db);
  await db.run(`UPDATE animals SET groupName = 'Finishers' WHERE groupName = 'Fatteners'`);
  const [onFarm] = await db.all(`SELECT 1 FROM meta WHERE key = 'farmCode' AND value <> ''`);
  if (!onFarm) await listWhoWentIn(db); // else the next run does
  await db.run(
    `UPDATE invoices SET vat =
       (SELECT ROUND(TOTAL(json_extract(items, line.fullkey || '.vat')), 2) FROM json_each(items) AS line)
     WHERE vat IS NULL AND items IS NOT NULL AND json_valid(items)`,
  );
  await db.run(`UPDATE invoices SET net = ROUND(total - COALESCE(vat, 0), 2) WHERE net IS NULL AND total IS NOT NULL`);
}

/** Once for each file, since none come in any more (see pulled.ts): it reads every row, and the first screen waits. */
async function emptyAllWords(db: Handle) {
  const [file] = await db.all<{ user_version: number }>('PRAGMA user_version');
  if (file?.user_version) return;
  for (const table of SYNCED) await emptyWords(db, table);
  await db.run('PRAGMA user_version = 1');
}

/** Words in a number's column, as a service host may have sent them once, are no number to reckon with. */
async function emptyWords(db: Handle, table: Table) {
  const numbers = Object.entries(TABLES[table]).filter(([, type]) => !type.startsWith('TEXT'));
  if (!numbers.length) return;
  const empty = (type: string) => /DEFAULT (\d)/.exec(type)?.[1] ?? (type.includes('NOT NULL') ? 0 : 'NULL');
  await db.run(
    `UPDATE ${table} SET ${numbers.map(([column, type]) => `${column} = IIF(typeof(${column}) = 'text', ${empty(type)}, ${column})`).join()}
     WHERE 'text' IN (${numbers.map(([column]) => `typeof(${column})`).join()})`,
  );
}
