import { daysBetween, utcDay } from '@/lib/base/days';
import type { FieldEvent } from '@/lib/store/land/fieldEvents';
import type { FieldRecord } from '@/lib/store/land/fields';
import { cropHistory, isSameCrop, norm, planYear } from './crops';

export type CurrentCrop = { crop: string; planned: boolean };

/** No crop stands for longer: its harvest wasn't recorded. */
const MOST_DAYS = 400;

/** What a field grows for a harvest year, or is planned to, out of all the farm's field records. */
export function cropNow(
  field: FieldRecord,
  events: readonly FieldEvent[],
  year = planYear(),
  now = new Date(),
): CurrentCrop | null {
  const history = cropHistory(field, events);
  const stands = (sownOn: string | null) => sownOn !== null && daysBetween(sownOn, utcDay(now)) < MOST_DAYS;
  const growing = history
    .filter((entry) => !entry.harvestedOn && entry.year >= year - 1 && stands(entry.sownOn))
    .at(-1);
  if (growing) return named(growing.crop);

  const plan = history.find((entry) => entry.planned && entry.year === year);
  if (plan) return named(plan.crop, true);

  const isHarvested = history.some(
    (entry) => entry.harvestedOn && entry.year >= year - 1 && isSameCrop(entry.crop, field.crop),
  );
  if (norm(field.crop) && !isHarvested) return named(norm(field.crop));
  const { landUse } = field;
  return landUse === 'grazing' || landUse === 'silage' || landUse === 'hay' ? named('Grass') : null;
}

const named = (crop: string, planned = false) => ({ crop: crop.replace(/^\w/, (c) => c.toUpperCase()), planned });
