import { asTyped, readJson, readList } from '@/lib/base/json';
import { notifyNow } from '@/lib/device/notify';
import type { Farm } from '@/lib/link/actions';
import type { call as Call } from '@/lib/link/call';
import { NoAnswer, Refused } from '@/lib/link/failures';
import { write, type Db } from '@/lib/store/db';
import { noteHostTime } from '@/lib/store/hostClock';
import { meta, metaTexts, removeMeta, setMeta, setMetaText } from '@/lib/store/meta';
import { FARM_LISTS, SETTING_KEYS, SETTINGS } from '@/lib/store/settings';

declare module '@/lib/link/actions' {
  interface SyncActions {
    settingsPush: { ask: Farm & { settings: SettingsDelta }; reply: object };
    settingsPull: { ask: Farm & { since: string }; reply: { settings?: SettingsDelta; now?: string } };
  }
}

/** Setting key to its value; null where it isn't set. */
export type SettingsDelta = Record<string, { value?: string | null }>;

type Key = (typeof SETTING_KEYS)[number];

/** Pictures kept as text. */
const LARGE: readonly Key[] = ['businessLogo', 'businessBanner'];

/** Each goes in a request of its own. The first is one that a service host may not know, and refuse. */
const ALONE: readonly Key[] = ['vatBefore', ...LARGE];

const isKey = (key: string): key is Key => (SETTING_KEYS as readonly string[]).includes(key);

const isList = (key: Key) => FARM_LISTS.includes(key);

/**
 * What is noted of a setting: its text, or of a picture its length and every thousandth letter, which no two have alike.
 * Megabytes in every run's notes would hold up the phone.
 */
const noteOf = (key: Key, value = '') =>
  value.length < 10_000 || isList(key)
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

const differs = (key: Key, value: string | undefined, agreed: string | null | undefined) =>
  agreed === null || noteOf(key, value) !== (agreed ?? '');

/** Sends the settings changed here and takes over all others; says whether one changed on this phone. */
export async function syncSettings(joinCode: string, call: typeof Call) {
  const hasChanged = await pullLists(joinCode, call);
  const agreed = await sendSettings(joinCode, call, true);
  return (await pullSettings(joinCode, call, agreed)) || hasChanged;
}

/** Sends the settings changed here, as before the phone leaves the farm. */
export async function pushSettings(joinCode: string, call: typeof Call) {
  await pullLists(joinCode, call);
  await sendSettings(joinCode, call, false);
}

/**
 * Before a phone's first exchange with a farm: the farm's settings win, and only what it lacks goes up later. Of its lists
 * nothing was agreed with this farm yet, so both sides' entries stay. Which VAT schemes there were before is about the
 * farm's own papers, so this phone brings none.
 */
export async function adoptSettings(joinCode: string, call: typeof Call) {
  await removeMeta('vatBefore');
  const { values } = await readSettings();
  const was = SETTING_KEYS.filter((key) => !isList(key)).map((key) => [key, noteOf(key, values[key])]);
  return pullSettings(joinCode, call, Object.fromEntries(was), '');
}

/** Where a list changed here: the farm's comes in before it goes up, or what others did to it since would be undone. */
async function pullLists(joinCode: string, call: typeof Call) {
  const { values, snapshot } = await readSettings();
  const hasNews = FARM_LISTS.some((key) => differs(key, values[key], snapshot[key]));
  return hasNews && pullSettings(joinCode, call, snapshot);
}

/**
 * Sends the settings changed here, and gives what the service host and this phone now have alike; of the lists what they
 * had before, since another phone may send its own at the same time. Where `picturesCanWait`, one that doesn't get through
 * goes with a later run, and keeps no other setting from coming. One that is too large never will: it counts as sent, or it
 * would go out anew with every run and keep the phone on its farm.
 */
async function sendSettings(joinCode: string, call: typeof Call, picturesCanWait: boolean) {
  const { values, snapshot } = await readSettings();
  const lists = FARM_LISTS.map((key) => [key, snapshot[key]]);
  const changed = SETTING_KEYS.filter((key) => differs(key, values[key], snapshot[key]));
  const groups = [
    changed.filter((key) => !ALONE.includes(key)),
    ...ALONE.filter((key) => changed.includes(key)).map((key) => [key]),
  ];
  for (const group of groups) {
    if (!group.length) continue;
    const settings = Object.fromEntries(group.map((key) => [key, { value: values[key] || null }]));
    for (const key of group) if (!isList(key)) snapshot[key] = null;
    await write((db) => keepSnapshot(db, snapshot));
    try {
      await call({ action: 'settingsPush', joinCode, settings });
    } catch (error) {
      if (group[0] === 'vatBefore' && error instanceof Refused) continue; // it may be known there by the next run
      const isTooLarge = error instanceof Refused && error.status === 413;
      if (!LARGE.includes(group[0]!) || !(isTooLarge || picturesCanWait)) throw error;
      if (error instanceof NoAnswer && error.isLate) break; // a dead connection would take as long over the other one
      if (!isTooLarge) continue;
      await tellTooLarge().catch(() => {});
    }
    for (const key of group) snapshot[key] = noteOf(key, values[key]);
    await write((db) => keepSnapshot(db, snapshot));
  }
  return { ...snapshot, ...Object.fromEntries(lists) } as Snapshot;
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
async function pullSettings(joinCode: string, call: typeof Call, was: Snapshot, from?: string) {
  const since = from ?? (await meta('settingsSince'));
  const { settings, now } = await call({ action: 'settingsPull', joinCode, since });
  noteHostTime(now); // where a browser may not see when the host answered
  return write(async (db) => {
    const here = await metaTexts(SETTING_KEYS, db);
    const snapshot = await readSnapshot(db);
    let changed = false;
    for (const [key, entry] of Object.entries(settings ?? {})) {
      if (!isKey(key)) continue;
      const value = entry?.value === null ? '' : entry?.value; // an entry without one is broken, and empties nothing
      if (typeof value !== 'string' || !isOfKind(key, value)) continue;
      const mine = here[key] ?? '';
      snapshot[key] = noteOf(key, value);
      const next = isList(key) ? joinLists(was[key], mine, value) : differs(key, mine, was[key]) ? mine : value;
      if (next === mine) continue;
      await (next ? setMetaText(key, next, db) : removeMeta(key, db));
      changed = true;
    }
    await keepSnapshot(db, snapshot);
    if (asTyped(now)) await setMeta('settingsSince', asTyped(now), db);
    return changed;
  });
}

/** Whether a setting's text reads as what it holds. */
const isOfKind = (key: Key, text: string) =>
  !text || (isList(key) ? Array.isArray(readJson(text)) : SETTINGS[key].read(text) !== null);

/** The farm's list with what was added here since both had it alike, and without what was taken out here. */
function joinLists(was: string | null | undefined, here: string, there: string) {
  const [before, mine, theirs] = [was, here, there].map((text) => new Set(readList<string>(text)));
  const added = [...mine!].filter((entry) => !before!.has(entry) && !theirs!.has(entry));
  const left = [...theirs!].filter((entry) => !before!.has(entry) || mine!.has(entry));
  return added.length || left.length < theirs!.size ? JSON.stringify([...left, ...added]) : there;
}
