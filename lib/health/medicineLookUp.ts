import { fmtCount } from '@/lib/base/format';
import { choosePhoto, takePhoto } from '@/lib/device/photos';
import { phoneCall } from '@/lib/link/call';
import type { LabelReading, MedicineInfo, WithdrawalEntry } from '@/lib/link/papers/readings';
import { mb, NO_PHOTO, readPaper, type Unread } from '@/lib/link/papers/readPaper';
import type { AnimalSpecies } from '@/lib/store/herd/animals';

declare module '@/lib/link/actions' {
  interface SyncActions {
    /** A medicine's official data, by its name and the species that it is given to. */
    medicineInfo: { ask: { name: string; species: AnimalSpecies }; reply: { info?: MedicineInfo | null } };
  }
}

/** What a photo of a medicine's bottle told, or in `error` why it told nothing. */
export type BottleScan = {
  label?: LabelReading;
  /** The product's official data for the species that it is given to. */
  info?: MedicineInfo;
  error?: string;
};

const UNREAD = "Couldn't read it just now. Try again, or type the name.";

/**
 * Has a bottle's label read off a photo, from the camera or from those on the phone. Null when the farmer thought better
 * of it.
 */
export async function scanBottle(species: AnimalSpecies, camera = true): Promise<BottleScan | null> {
  const photo = await (camera ? takePhoto : choosePhoto)(0.5);
  if (typeof photo === 'string') return NO_PHOTO[photo];
  const { reply, unread } = await readPaper('bottle', { imageBase64: photo.base64, species }, { seconds: 90 });
  if (unread) return { error: inWords(unread, photo.base64.length) };
  return reply.label || reply.info ? reply : { error: reply.error || UNREAD };
}

function inWords({ why, said }: Unread, length: number) {
  if (why === 'too big') return `That photo's ${mb(length)} — too big to send. Stand back a little and take it again.`;
  if (why === 'late') return 'That took too long. Type the name and it still looks the withdrawal up.';
  if (why === 'no signal') return 'No signal — type the name in and fill the withdrawal off the label.';
  return said ?? UNREAD;
}

/** A medicine's official data; null where there is no such product. */
export const lookupMedicine = async (name: string, species: AnimalSpecies) =>
  (await phoneCall('medicineInfo', { name, species })).info ?? null;

/** Whether a text, as "Cattle" or "sheep (lambs)", is about that species. */
export const isAbout = (species: AnimalSpecies, text?: string | null) =>
  !!text?.toLowerCase().startsWith(species.replace(/s$/, ''));

/** The periods of a species. The only one there is serves for any. */
function periodsOf(entries: Entries, species: AnimalSpecies) {
  const own = entries?.filter((entry) => isAbout(species, entry.species)) ?? [];
  return !own.length && entries?.length === 1 ? entries : own;
}

type Entries = readonly WithdrawalEntry[] | null | undefined;

/** The period that holds for a species: of several, as for two ways of giving it, the longest for meat and for milk. */
export function withdrawalFor(entries: Entries, species: AnimalSpecies): WithdrawalEntry | null {
  const periods = periodsOf(entries, species);
  if (periods.length < 2) return periods[0] ?? null;
  const longest = (what: 'meatDays' | 'milkHours') => {
    const known = periods.flatMap((period) => period[what] ?? []);
    return known.length ? Math.max(...known) : null;
  };
  const notForMilk = periods.some((period) => period.notForMilk);
  return { species, meatDays: longest('meatDays'), milkHours: longest('milkHours'), notForMilk };
}

/** Where a species has periods that differ, a line on each of them. */
export function eachPeriod(entries: Entries, species: AnimalSpecies, milkMatters: boolean) {
  const periods = periodsOf(entries, species).map((period) => ({
    ...period,
    text: withdrawalText(period, milkMatters),
  }));
  if (new Set(periods.map(({ text }) => text)).size < 2) return [];
  return periods.map(({ species, text, note }) => [species, text, note].filter(Boolean).join(' · '));
}

/** What is to be minded with a species' periods. */
export const periodNotes = (entries: Entries, species: AnimalSpecies) => [
  ...new Set(periodsOf(entries, species).flatMap(({ note }) => note || [])),
];

/** The period in a line; `milkMatters` where the milk is sold. */
export function withdrawalText(entry: WithdrawalEntry | null | undefined, milkMatters: boolean) {
  if (!entry) return null;
  const { meatDays, milkHours, notForMilk } = entry;
  const milk = notForMilk ? 'not for animals giving milk for people' : milkHours != null && `milk ${milkHours} hours`;
  const parts = [meatDays != null && `Meat ${fmtCount(meatDays, 'day')}`, milkMatters && milk];
  return parts.filter(Boolean).join(' · ') || null;
}
