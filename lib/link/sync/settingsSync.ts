import { notifyNow } from '@/lib/device/notify';
import type { Farm } from '@/lib/link/actions';
import type { call as Call } from '@/lib/link/call';
import { NoAnswer, Refused } from '@/lib/link/failures';
import { write, type Db } from '@/lib/store/db';
import { noteHostTime } from '@/lib/store/hostClock';
import { meta, metaTexts, removeMeta, setMeta, setMetaText } from '@/lib/store/meta';
import { SETTING_KEYS } from '@/lib/store/settings';

declare module '@/lib/link/actions' {
  interface SyncActions {
    settingsPush: { ask: Farm & { settings: SettingsDelta }; reply: object };
    settingsPull: { ask: Farm & { since: string }; reply: { settings?: SettingsDelta; now?: string } };
  }
}

/** Setting key to its value; null where it isn't set. */
export type SettingsDelta = Record<string, { value?: string | null }>;

type Key = (typeof SETTING_KEYS)[number];

/** Pictures kept as text: each goes in a request of its own. */
const LARGE: readonly Key[] = ['businessLogo', 'businessBanner'];

const isKey = (key: string): key is Key => (SETTING_KEYS as readonly string[]).includes(key);

/**
 * What is noted of a setting: its text, or of a long one its length and every thousandth letter, which no two pictures have
 * alike. Megabytes in every run's notes would hold up the phone.
 */
const noteOf = (value = '') =>
  value.length < 10_000
    ? value
    : [value.length, ...Array.from({ length: value.length / 1000 }, (_, i) => value[i * 1000])].join('');

/**
 * Each setting as this phone and the service host last had it alike; changed here is what differs from that. Null for
 * one that was sent and not answered: either of them may have it now.
 */
type Snapshot = { [K in Key]?: string | null };
const readSnapshot = async (db: Db): Promise<Snapshot> => (await meta('settingsSnap', db)) ?? {};
const keepSnapshot = (db: Db, snapshot: Snapshot) => setMeta('settingsSnap', snapshot, db);

/** Read in a save, where a failure is an error: settings that only seemed absent would be cleared on every phone. */
const readSettings = () =>
  write(async (db) => ({ values: await metaTexts(SETTING_KEYS, db), snapshot: await readSnapshot(db) }));

const differs = (value: string | undefined, agreed: string | null | undefined) =>
  agreed === null || noteOf(value) !== (agreed ?? '');

const notesOf = (values: { [K in Key]?: string }): Snapshot =>
  Object.fromEntries(Object.entries(values).map(([key, value]) => [key, noteOf(value)]));

/** Sends the settings changed here and takes over all others; says whether one changed on this phone. */
export async function syncSettings(joinCode: string, call: typeof Call) {
  const agreed = await pushSettings(joinCode, call, true);
  return pullSettings(joinCode, call, await meta('settingsSince'), agreed);
}

/** Before a phone's first exchange with a farm: the farm's settings win, and only what it lacks goes up later. */
export const adoptSettings = async (joinCode: string, call: typeof Call) =>
  pullSettings(joinCode, call, '', notesOf((await readSettings()).values));

/**
 * Sends the settings changed here, and gives what the service host and this phone now have alike. Where `picturesCanWait`,
 * one that doesn't get through goes with a later run, and keeps no other setting from coming. One that is too large never
 * will: it counts as sent, or it would go out anew with every run and keep the phone on its farm.
 */
export async function pushSettings(joinCode: string, call: typeof Call, picturesCanWait = false) {
  const { values, snapshot } = await readSettings();
  const changed = SETTING_KEYS.filter((key) => differs(values[key], snapshot[key]));
  const groups = [
    changed.filter((key) => !LARGE.includes(key)),
    ...LARGE.filter((key) => changed.includes(key)).map((key) => [key]),
  ];
  for (const group of groups) {
    if (!group.length) continue;
    const settings = Object.fromEntries(group.map((key) => [key, { value: values[key] || null }]));
    for (const key of group) snapshot[key] = null;
    await write((db) => keepSnapshot(db, snapshot));
    try {
      await call({ action: 'settingsPush', joinCode, settings });
    } catch (error) {
      const isTooLarge = error instanceof Refused && error.status === 413;
      if (!LARGE.includes(group[0]!) || !(isTooLarge || picturesCanWait)) throw error;
      if (error instanceof NoAnswer && error.isLate) break; // a dead connection would take as long over the other one
      if (!isTooLarge) continue;
      await tellTooLarge().catch(() => {});
    }
    for (const key of group) snapshot[key] = noteOf(values[key]);
    await write((db) => keepSnapshot(db, snapshot));
  }
  return snapshot;
}

const tellTooLarge = () =>
  notifyNow({
    title: 'A picture is too large to back up',
    body: 'Your invoices have it when you send them from this phone, but not from your other phones.',
  });

/**
 * Takes the service host's value of every setting that it names. One that differs from what it `was` here has been
 * changed meanwhile: it stays, and goes up next.
 */
async function pullSettings(joinCode: string, call: typeof Call, since: string, was: Snapshot) {
  const { settings, now } = await call({ action: 'settingsPull', joinCode, since });
  noteHostTime(now); // where a browser may not see when the host answered
  return write(async (db) => {
    const here = await metaTexts(SETTING_KEYS, db);
    const snapshot = await readSnapshot(db);
    let changed = false;
    for (const [key, entry] of Object.entries(settings ?? {})) {
      if (!isKey(key)) continue;
      const value = entry?.value === null ? '' : entry?.value; // an entry without one is broken, and empties nothing
      if (typeof value !== 'string') continue;
      const mine = here[key] ?? '';
      snapshot[key] = noteOf(value);
      if (mine === value || differs(mine, was[key])) continue;
      await (value ? setMetaText(key, value, db) : removeMeta(key, db));
      changed = true;
    }
    await keepSnapshot(db, snapshot);
    if (now) await setMeta('settingsSince', now, db);
    return changed;
  });
}
