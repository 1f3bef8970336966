import { localDay, todayHere, daysBetween } from '@/lib/base/days';
import { isNumber, isObject } from '@/lib/base/json';
import { shortDay } from '@/lib/base/when';
import { phoneCall } from '@/lib/link/call';
import type { FieldRecord } from '@/lib/store/land/fields';
import { metaOrNone } from '@/lib/store/meta';
import { isKnown, marksOf, readByField, type ByField } from './byField';
import { boxAround, ringsOf, type Box, type FieldRing } from './fieldRings';
import { isFresh, isTime, lookUp } from './lookUp';

/** One satellite pass over a field; `suspect` where haze made the whole farm look dull. */
export type GreenReading = { ndvi: number; taken: string; suspect: boolean };

/** Each field's readings, the newest first: none where no pass could see it. */
export type GreenCache = ByField<GreenReading[]> & { passes: unknown[] };

/** How green a field is now, and by how many per cent that has changed since the pass before. */
export type GreenShift = { pct: number; since: string; now: number; taken: string };

declare module '@/lib/link/actions' {
  interface SyncActions {
    fieldGreen: {
      ask: { bbox: Box; fields: FieldRing[] };
      reply: { fields?: { [id: string]: GreenReading[] | null }; passes?: unknown[] };
    };
  }
}

const KEPT_HOURS = 24;

/** The readings that the phone has kept, however old. */
export const savedGreenness = async () => readGreenness(await metaOrNone('space:fieldGreen'));

/**
 * How green the farm's fields are. It is asked anew after a day, with `force`, and as soon as a field is new or drawn
 * anew; without an answer it is what the phone has kept, or null.
 */
export async function fieldGreenness(fields: readonly FieldRecord[], force = false): Promise<GreenCache | null> {
  const kept = await savedGreenness();
  const rings = ringsOf(fields);
  if (kept && !force && isFresh(kept.fetchedAt, KEPT_HOURS) && rings.every((ring) => isKnown(kept, ring))) return kept;
  const bbox = boxAround(fields);
  if (!rings.length || !bbox) return kept;
  const ask = async () => {
    const { fields = {}, passes } = await phoneCall('fieldGreen', { bbox, fields: rings });
    return readGreenness({ fetchedAt: new Date().toISOString(), fields, passes, outlines: marksOf(rings) });
  };
  return (await lookUp('space:fieldGreen', ask).catch(() => null)) ?? kept;
}

function readGreenness(value: { [K in keyof GreenCache]?: unknown } | null): GreenCache | null {
  const byField = readByField(value, readReadings);
  return byField && { ...byField, passes: Array.isArray(value?.passes) ? value.passes : [] };
}

/** A field without readings was looked at all the same. */
const readReadings = (value: unknown) =>
  (Array.isArray(value) ? value : []).flatMap((reading: unknown): GreenReading[] => {
    const { ndvi, taken, suspect } = (isObject(reading) ? reading : {}) as Partial<Record<keyof GreenReading, unknown>>;
    return isNumber(ndvi) && isTime(taken) ? [{ ndvi, taken, suspect: suspect === true }] : [];
  });

type Readings = readonly GreenReading[] | null;

/** The change between the newest two passes without haze; null where there is nothing to compare. */
export function greenChange(readings?: Readings): GreenShift | null {
  const [now, before] = clear(readings);
  if (!now || !before || before.ndvi <= 0.05) return null;
  const pct = Math.round((100 * (now.ndvi - before.ndvi)) / before.ndvi);
  return { pct, since: before.taken, now: now.ndvi, taken: now.taken };
}

const clear = (readings?: Readings) => (readings ?? []).filter(({ suspect }) => !suspect);

const WORDS = [
  [0.75, 'Lush'],
  [0.6, 'Green'],
  [0.4, 'Thin'],
  [0.2, 'Bare'],
] as const;

/** Less than this many per cent is noise between two passes. */
const NOISE = 8;

/** A field's greenness in one line: Green · up 9% since 12 Jun. */
export function greenText(readings?: Readings) {
  const [now] = clear(readings);
  if (!now) return null;
  const word = WORDS.find(([least]) => now.ndvi >= least)?.[1] ?? 'Water or bare';
  const change = greenChange(readings);
  if (!change) return `${word} · ${takenText(now.taken)}`;
  const { pct } = change;
  const shift = Math.abs(pct) < NOISE ? 'no change' : pct > 0 ? `up ${pct}%` : `down ${-pct}%`;
  return `${word} · ${shift} since ${shortDay(dayOf(change.since))}`;
}

const dayOf = (taken: string) => localDay(new Date(taken));

/** How long ago a picture was taken: 12 Jun · 5 days ago. */
export function takenText(taken: string, today = todayHere()) {
  const days = daysBetween(dayOf(taken), today);
  if (days <= 0) return 'today';
  return days === 1 ? 'yesterday' : `${shortDay(dayOf(taken))} · ${days} days ago`;
}
