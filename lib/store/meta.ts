import { getDb, selectOne, type Db } from './db';

const SELECT = 'SELECT value FROM meta WHERE key = ?';
type Entry = { value: string | null };

/**
 * A setting's text, or null. By itself a read that fails counts as an absent key; inside a save it is an error, since
 * the save would write the setting back without what it held.
 */
export async function getMetaValue(key: string, open?: Db): Promise<string | null> {
  const found = open
    ? await open.all<Entry>(SELECT, key)
    : await (await getDb()).all<Entry>(SELECT, key).catch(() => []);
  return found[0]?.value ?? null;
}

/** Several settings by their keys, without those that are absent. A failed read is taken as by `getMetaValue`. */
export async function getMetaValues<Key extends string>(keys: readonly Key[], open?: Db) {
  const sql = 'SELECT key, value FROM meta WHERE key IN (SELECT value FROM json_each(?))';
  const list = JSON.stringify(keys);
  type Found = { key: Key; value: string | null };
  const found = open ? await open.all<Found>(sql, list) : await (await getDb()).all<Found>(sql, list).catch(() => []);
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
