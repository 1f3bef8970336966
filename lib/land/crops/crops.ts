import { isDay } from '@/lib/base/days';
import { save, type Db } from '@/lib/store/db';
import { HA_TO_AC } from '@/lib/store/land/areaUnit';
import {
  addFieldEvent,
  deleteFieldEvent,
  eventsOf,
  listFieldEvents,
  type FieldEvent,
} from '@/lib/store/land/fieldEvents';
import type { FieldRecord } from '@/lib/store/land/fields';

/** What grew in a field, harvest year by harvest year, and what is planned. */

export const COMMON_CROPS = [
  'Winter wheat',
  'Spring wheat',
  'Winter barley',
  'Spring barley',
  'Oats',
  'Oilseed rape',
  'Beans',
  'Peas',
  'Maize',
  'Potatoes',
  'Sugar beet',
  'Fodder beet',
  'Grass ley',
  'Herbal ley',
  'Wholecrop',
  'Stubble turnips',
  'Kale',
  'Fallow / cover crop',
] as const;

export type CropYear = {
  /** Of the harvest. */
  year: number;
  crop: string;
  variety: string | null;
  sownOn: string | null;
  harvestedOn: string | null;
  tHa: number | null;
  /** The harvest as it was recorded: 40 bales. */
  yieldText: string | null;
  /** The crop is only planned, by the record with this id. */
  planned?: true;
  eventId?: string;
};

/** A crop's name as it is compared and shown. */
export const norm = (crop?: string | null) => (crop ?? '').trim();

export const isSameCrop = (a?: string | null, b?: string | null) => norm(a).toLowerCase() === norm(b).toLowerCase();

/** Grass grows on after a harvest, and makes no field arable. */
export const isGrass = (crop: string) => /grass|\bleys?\b|pasture|meadow/i.test(crop);

/** What a record says was put in the ground; empty where it says nothing of that. */
export const sownCrop = ({ kind, crop }: Pick<FieldEvent, 'kind' | 'crop'>) =>
  kind === 'sown' || kind === 'reseeded' ? norm(crop) || (kind === 'reseeded' ? 'Grass ley' : '') : '';

/** The harvest that a sowing on a day is for. */
export const cropYearOf = (day: string) => yearOf(day) + Number(Number(day.slice(5, 7)) >= 7);

const yearOf = (day: string) => Number(day.slice(0, 4));

/** The harvest that is being planned: from August on it's the next year's. */
export const planYear = (now = new Date()) => now.getFullYear() + Number(now.getMonth() >= 7);

/** A harvest's tonnes a hectare; null where its unit doesn't tell, as with bales. */
export function tonnesPerHa({ amount, amountUnit }: Pick<FieldEvent, 'amount' | 'amountUnit'>, areaHa?: number | null) {
  if (amount === null) return null;
  switch (norm(amountUnit).toLowerCase()) {
    case 't/ha':
      return amount;
    case 't/acre':
      return amount * HA_TO_AC;
    case 't total':
      return areaHa ? amount / areaHa : null;
    default:
      return null;
  }
}

/** A field's own records, out of all the farm's. */
export const recordsOf = ({ id }: Pick<FieldRecord, 'id'>, events: readonly FieldEvent[]) =>
  eventsOf(id, events).filter(({ happenedOn }) => isDay(happenedOn));

/** What a field's records plan for a harvest; empty where they plan nothing. */
export const plannedCrop = (own: readonly FieldEvent[], year: number) =>
  norm(own.find(({ kind, happenedOn, crop }) => kind === 'planned' && yearOf(happenedOn) === year && norm(crop))?.crop);

/**
 * What a field's records say was put in the ground, the oldest first, each for the harvest of its `year`. A sowing without a
 * crop, as a contractor's, is of the one that was planned; where nothing was, its crop is empty.
 */
export const sowings = (own: readonly FieldEvent[]) =>
  own
    .filter(({ kind }) => kind === 'sown' || kind === 'reseeded')
    .map((event) => {
      const { happenedOn: sownOn, product: variety } = event;
      const year = cropYearOf(sownOn);
      return { year, crop: sownCrop(event) || plannedCrop(own, year), variety, sownOn };
    })
    .sort((one, other) => one.sownOn.localeCompare(other.sownOn));

/** A field's crops, the oldest first, out of all the farm's field records. */
export function cropHistory(field: Pick<FieldRecord, 'id' | 'areaHa'>, events: readonly FieldEvent[]): CropYear[] {
  const own = recordsOf(field, events);
  const sown = sowings(own);
  const years = new Map<number, CropYear>();
  const enter = (year: number, crop: string, more: Partial<CropYear> = {}) => {
    const empty = { variety: null, sownOn: null, harvestedOn: null, tHa: null, yieldText: null };
    const entry = { year, crop, ...empty, ...more };
    years.set(year, entry);
    return entry;
  };

  for (const { year, crop, variety, sownOn } of sown) if (crop) enter(year, crop, { variety, sownOn });
  for (const event of own) {
    if (event.kind !== 'harvest') continue;
    const { happenedOn } = event;
    const forThisYear = sown.filter(({ year }) => year === yearOf(happenedOn));
    const isBeforeSowing = forThisYear.some(({ sownOn }) => sownOn >= happenedOn);
    // Wholecrop that made way for this year's maize is neither that nor last year's crop.
    if (isBeforeSowing && forThisYear[0]!.sownOn < happenedOn) continue;
    const year = yearOf(happenedOn) - Number(isBeforeSowing);
    const crop = norm(event.crop);
    const entry = years.get(year) ?? (crop ? enter(year, crop) : null);
    if (!entry) continue;
    entry.harvestedOn = happenedOn;
    entry.tHa = tonnesPerHa(event, field.areaHa);
    entry.yieldText = event.amount === null ? null : `${event.amount} ${norm(event.amountUnit)}`.trim();
  }
  for (const { id, kind, happenedOn, crop, product } of own) {
    const year = yearOf(happenedOn);
    if (kind === 'planned' && norm(crop) && !years.has(year))
      enter(year, norm(crop), { variety: product, planned: true, eventId: id });
  }
  return [...years.values()].sort((a, b) => a.year - b.year);
}

/** Plans a field's crop for a harvest year, in place of any planned before; without a crop nothing is planned. */
export const setPlan = ({ id: fieldId }: Pick<FieldRecord, 'id'>, year: number, crop?: string | null, open?: Db) =>
  save(async (db) => {
    for (const { id, kind, happenedOn } of await listFieldEvents(fieldId, db))
      if (kind === 'planned' && happenedOn.startsWith(String(year))) await deleteFieldEvent(id, db);
    if (!norm(crop)) return;
    const note = `Planned for harvest ${year}`;
    await addFieldEvent({ fieldId, kind: 'planned', happenedOn: `${year}-01-01`, crop: norm(crop), note }, db);
  }, open);

/** Whether any field grows or plans such a crop, for a harvest year or the one before. */
export const growing = (
  fields: readonly FieldRecord[],
  events: readonly FieldEvent[],
  crop: RegExp,
  year = planYear(),
) =>
  fields.some((field) =>
    cropHistory(field, events).some(
      (entry) => (entry.year === year || entry.year === year - 1) && crop.test(entry.crop),
    ),
  );
