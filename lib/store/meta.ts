import { select, write, type Db } from './db';
import { QUIET, SETTINGS, type Setting, type SettingValue } from './settings';

/** The settings, each as what `settings.ts` says that it holds. */

/** A setting's value; a read that fails is an error. */
export async function meta<Key extends Setting>(key: Key, open?: Db): Promise<SettingValue<Key>> {
  return valueOf(key, await metaTexts([key], open));
}

/**
 * The same, where what can't be read counts as not set. Inside a save that is an error all the same, since the save
 * would write a setting back without what it held.
 */
export async function metaOrNone<Key extends Setting>(key: Key, open?: Db): Promise<SettingValue<Key>> {
  return (await metasOrNone([key], open))[key];
}

/** Several settings in one read, by their keys. */
export async function metasOrNone<Key extends Setting>(keys: readonly Key[], open?: Db) {
  const texts = open ? await metaTexts(keys, open) : await metaTexts(keys).catch(() => ({}));
  return Object.fromEntries(keys.map((key) => [key, valueOf(key, texts)])) as { [K in Key]: SettingValue<K> };
}

/** Settings as they are stored, without those that aren't: for what only hands them on. */
export async function metaTexts<Key extends Setting>(keys: readonly Key[], open?: Db) {
  const sql = 'SELECT key, value FROM meta WHERE key IN (SELECT value FROM json_each(?))';
  const found = await select<{ key: Key; value: string | null }>(open, sql, JSON.stringify(keys));
  return Object.fromEntries(found.map(({ key, value }) => [key, value ?? ''])) as { [K in Key]?: string };
}

const valueOf = <Key extends Setting>(key: Key, texts: { [K in Key]?: string }) =>
  SETTINGS[key].read(texts[key] ?? '') as SettingValue<Key>;

/** Stores a setting, without a notice. */
export const setMeta = <Key extends Setting>(key: Key, value: NonNullable<SettingValue<Key>>, open?: Db) =>
  setMetaText(key, (SETTINGS[key].write as (value: unknown) => string)(value), open);

/** Stores a setting's text as it came. One that has it already isn't written, and so counts as no change. */
export const setMetaText = (key: Setting, text: string, open?: Db) =>
  write(
    (db) =>
      (QUIET.includes(key) ? db.note : db.run)(
        `INSERT INTO meta (key, value) VALUES (?, ?)
         ON CONFLICT (key) DO UPDATE SET value = excluded.value WHERE value IS NOT excluded.value`,
        key,
        text,
      ),
    open,
  );

export const removeMeta = (key: Setting, open?: Db) =>
  write((db) => db.run('DELETE FROM meta WHERE key = ?', key), open);
