import { daysBetween, utcDay } from '@/lib/base/days';
import type { FieldEvent } from '@/lib/store/land/fieldEvents';
import type { FieldRecord } from '@/lib/store/land/fields';
import {
  cropHistory,
  cropYearOf,
  isGrass,
  isSameCrop,
  norm,
  plannedCrop,
  planYear,
  recordsOf,
  sowings,
  sownCrop,
  type CropYear,
} from './crops';

export type CurrentCrop = { crop: string; planned: boolean };

/** No crop stands for longer: its harvest wasn't recorded. */
const MOST_DAYS = 400;

/** Grass grows on after a cut. */
const isOver = ({ crop, harvestedOn }: CropYear) => harvestedOn !== null && !isGrass(crop);

/** What a field grows for a harvest year, or is planned to, out of all the farm's field records. */
export function cropNow(
  field: FieldRecord,
  events: readonly FieldEvent[],
  year = planYear(),
  now = new Date(),
): CurrentCrop | null {
  const history = cropHistory(field, events);
  const today = utcDay(now);
  const growing = history.findLast(
    (entry, i) =>
      entry.year >= year - 1 &&
      entry.sownOn !== null &&
      daysBetween(entry.sownOn, today) < MOST_DAYS &&
      !history.slice(i).some(isOver), // beet that was lifted after New Year may stand under that
  );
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
  const own = recordsOf(field, events);
  const isSown = sowings(own).some(({ year }) => year === cropYearOf(day));
  return isSown ? '' : plannedCrop(own, cropYearOf(day));
}

/** The year whose crop is harvested on a day: nothing is ripe before May, so beet lifted until then is last year's. */
const ripeYear = (day: string) => Number(day.slice(0, 4)) - Number(day.slice(5, 7) < '05');

/**
 * What was sown for that harvest last, else planned for it, else grass that was there before. What the field is down as
 * growing holds until a harvest or the next sowing is on record, and grass for good. Where nothing tells, nothing is said.
 */
function harvestedCrop(field: Grown, events: readonly FieldEvent[], day: string) {
  const own = recordsOf(field, events);
  const year = ripeYear(day);
  const sown = sowings(own);
  const last = sown.findLast(({ sownOn }) => sownOn < day);
  if (last && last.year >= year) return last.crop;
  const before = cropHistory(field, events).findLast((entry) => entry.year < year && !entry.planned)?.crop ?? '';
  const known = plannedCrop(own, year) || (isGrass(before) && before);
  if (known) return known;
  const isPast = own.some(({ kind }) => kind === 'harvest') || sown.some(({ sownOn }) => sownOn >= day);
  return isPast && !isGrass(norm(field.crop)) ? '' : norm(field.crop);
}

const named = (crop: string, planned = false) => ({ crop: crop.replace(/^\w/, (c) => c.toUpperCase()), planned });
