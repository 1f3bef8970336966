import { daysBetween, utcDay } from '@/lib/base/days';
import type { FieldEvent } from '@/lib/store/land/fieldEvents';
import type { FieldRecord } from '@/lib/store/land/fields';
import { cropHistory, cropYearOf, isGrass, isSameCrop, norm, planYear, sownCrop, type CropYear } from './crops';

export type CurrentCrop = { crop: string; planned: boolean };

/** No crop stands for longer: its harvest wasn't recorded. */
const MOST_DAYS = 400;

/** Grass grows on after a cut. */
const isOver = ({ crop, harvestedOn }: CropYear) => harvestedOn !== null && !isGrass(crop);

/** Whether what was sown still stands on a day. */
const stands = (entry: CropYear, day: string) =>
  entry.sownOn !== null && daysBetween(entry.sownOn, day) < MOST_DAYS && !isOver(entry);

/** What a field grows for a harvest year, or is planned to, out of all the farm's field records. */
export function cropNow(
  field: FieldRecord,
  events: readonly FieldEvent[],
  year = planYear(),
  now = new Date(),
): CurrentCrop | null {
  const history = cropHistory(field, events);
  const growing = history.findLast((entry) => entry.year >= year - 1 && stands(entry, utcDay(now)));
  if (growing) return named(growing.crop);

  const plan = history.find((entry) => entry.planned && entry.year === year);
  if (plan) return named(plan.crop, true);

  const isHarvested = history.some(
    (entry) => isOver(entry) && entry.year >= year - 1 && isSameCrop(entry.crop, field.crop),
  );
  if (norm(field.crop) && !isHarvested) return named(norm(field.crop));
  const { landUse } = field;
  return landUse === 'grazing' || landUse === 'silage' || landUse === 'hay' ? named('Grass') : null;
}

type Grown = Pick<FieldRecord, 'id' | 'areaHa' | 'crop'>;

/** The crop of a record on a day where the farmer doesn't say it; empty where the farm's records don't either. */
export function unsaidCrop(kind: FieldEvent['kind'], field: Grown, events: readonly FieldEvent[], day: string) {
  if (kind === 'harvest') return harvestedCrop(field, events, day);
  if (kind !== 'sown') return sownCrop({ kind, crop: null });
  return cropHistory(field, events).find(({ planned, year }) => planned && year === cropYearOf(day))?.crop ?? '';
}

/**
 * What stood there by the records, else what was planned for that year, else what the field is down as growing. Where the
 * next crop is in the ground by now, it is down as growing that.
 */
function harvestedCrop(field: Grown, events: readonly FieldEvent[], day: string) {
  const history = cropHistory(field, events);
  const sown = history.filter(({ sownOn }) => sownOn !== null);
  const known =
    sown.findLast((entry) => entry.sownOn! <= day && stands(entry, day)) ??
    history.find(({ planned, year }) => planned && year === Number(day.slice(0, 4)));
  if (known) return known.crop;
  return sown.some(({ sownOn }) => sownOn! > day) ? '' : norm(field.crop);
}

const named = (crop: string, planned = false) => ({ crop: crop.replace(/^\w/, (c) => c.toUpperCase()), planned });
