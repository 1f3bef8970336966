import { getDb, selectOne, type Db } from './db';

const SELECT = 'SELECT value FROM meta WHERE key = ?';
type Entry = { value: string | null };

/**
 * The settings that a query finds. By itself a read that fails finds none; inside a save it is an error, since the save
 * would write a setting back without what it held.
 */
const find = async <Found>(open: Db | undefined, sql: string, value: string) =>
  open ? open.all<Found>(sql, value) : (await getDb()).all<Found>(sql, value).catch(() => []);

/** A setting's text, or null; outside a save also where it can't be read. */
export async function getMetaValue(key: string, open?: Db): Promise<string | null> {
  const [found] = await find<Entry>(open, SELECT, key);
  return found?.value ?? null;
}

/** Several settings by their keys, without those that are absent. A failed read is taken as by `getMetaValue`. */
export async function getMetaValues<Key extends string>(keys: readonly Key[], open?: Db) {
  const sql = 'SELECT key, value FROM meta WHERE key IN (SELECT value FROM json_each(?))';
  const found = await find<Entry & { key: Key }>(open, sql, JSON.stringify(keys));
  return Object.fromEntries(found.map(({ key, value }) => [key, value ?? ''])) as { [K in Key]?: string };
}

/** A setting's text, or null; a read that fails is an error. */
export const metaValue = async (key: string, open?: Db) => (await selectOne<Entry>(open, SELECT, key))?.value ?? null;

export const setMeta = (db: Db, key: string, value: string) =>
  db.run('INSERT OR REPLACE INTO meta (key, value) VALUES (?, ?)', key, value);

export const removeMeta = (db: Db, key: string) => db.run('DELETE FROM meta WHERE key = ?', key);

/** A stored list's entries; text that doesn't read as a list holds none. */
export function readList<Item>(text: string | null): Item[] {
  const value = readJson(text);
  return Array.isArray(value) ? value : [];
}

/** A stored object's members; text that doesn't read as an object holds none. */
export function readObject<Members extends object>(text: string | null): Partial<Members> {
  const value = readJson(text);
  return value && typeof value === 'object' && !Array.isArray(value) ? value : {};
}

/** What a stored JSON text holds; null where it doesn't read. */
export function readJson(text: string | null): unknown {
  try {
    return text ? JSON.parse(text) : null;
  } catch {
    return null;
  }
}
