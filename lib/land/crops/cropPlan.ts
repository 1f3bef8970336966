import type { Words } from '@/lib/device/dialogs';
import { areaText } from '@/lib/store/land/areaUnit';
import { listFieldEvents } from '@/lib/store/land/fieldEvents';
import { listFields, type FieldRecord } from '@/lib/store/land/fields';
import { COMMON_CROPS, cropHistory, isGrass, isSameCrop, planYear, setPlan, type CropYear } from './crops';
import { rankings } from './rankings';
import { rotationWarnings } from './rotation';

/** A field's crops as they are planned for a harvest year, and before it. */
export type FieldCrops = {
  field: FieldRecord;
  /** What goes in, planned or sown already. */
  entry?: CropYear;
  history: readonly CropYear[];
  /** What was grown, the oldest first. */
  past: readonly CropYear[];
  isArable: boolean;
  warnings: readonly string[];
};

export async function readCrops() {
  const [fields, events] = await Promise.all([listFields(), listFieldEvents()]);
  const year = planYear();
  return {
    year,
    fields: fields.map((field) => cropsOf(field, cropHistory(field, events), year)),
    rankings: rankings(fields, events),
  };
}

function cropsOf(field: FieldRecord, history: readonly CropYear[], year: number): FieldCrops {
  const entry = history.find((one) => one.year === year);
  return {
    field,
    entry,
    history,
    past: history.filter((one) => one.year < year && !one.planned),
    isArable:
      field.landUse === 'crop' || field.landUse === 'mixed' || history.some(({ crop }) => crop && !isGrass(crop)),
    warnings: entry ? rotationWarnings(history, year, entry.crop) : [],
  };
}

/**
 * Plans a field's crop for a harvest year, or none. What was sown counts for more than a plan: where that is another crop,
 * it gives the words to say so, or nobody would see why the old one still stands there.
 */
export async function planCrop(field: FieldRecord, year: number, crop: string | null): Promise<Words | null> {
  await setPlan(field, year, crop);
  const grown = cropHistory(field, await listFieldEvents(field.id)).find((entry) => entry.year === year);
  if (!grown || isSameCrop(grown.crop, crop)) return null;
  return [
    `${field.name} has ${grown.crop} in already`,
    'That’s what its records say. If it’s wrong, open the field, then press and hold that record to delete it.',
  ];
}

const yearAndCrop = ({ year, crop }: CropYear) => `${year} ${crop}`;

/** 10.0 ac (4.05 ha) · 2025 Oats · 2026 Winter wheat */
export const beforeText = ({ field, past }: FieldCrops) =>
  [areaText(field.areaHa), past.slice(-2).map(yearAndCrop).join(' · ') || 'No crops on record']
    .filter(Boolean)
    .join(' · ');

/** The last three crops, for who chooses the next. */
export const lastThree = ({ past }: FieldCrops) => past.slice(-3).map(yearAndCrop).join(', ') || 'nothing on record';

/** What a year's harvest was, in the two lines of a table's cell. */
export function grownIn(year: number, { past }: FieldCrops) {
  const grown = past.find((one) => one.year === year);
  if (!grown) return '–';
  const harvest = grown.tHa === null ? grown.yieldText : `${grown.tHa.toFixed(1)} t/ha`;
  return harvest ? `${grown.crop}\n${harvest}` : grown.crop;
}

/** The common crops that this field had better not have next, with the first reason for each. */
export const unwise = ({ history }: FieldCrops, year: number) =>
  COMMON_CROPS.flatMap((crop) => {
    const [warning] = rotationWarnings(history, year, crop);
    return warning ? [`${crop}: ${warning}`] : [];
  });
