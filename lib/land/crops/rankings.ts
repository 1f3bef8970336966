import { groupBy } from '@/lib/base/groupBy';
import type { FieldEvent } from '@/lib/store/land/fieldEvents';
import type { FieldRecord } from '@/lib/store/land/fields';
import { COMMON_CROPS, cropHistory, isSameCrop } from './crops';

/** What a hectare usually yields in the UK, in tonnes. */
const TYPICAL_T_HA: { readonly [crop: string]: number } = {
  'Winter wheat': 8.2,
  'Spring wheat': 6,
  'Winter barley': 7.2,
  'Spring barley': 5.8,
  Oats: 5.6,
  'Oilseed rape': 3.3,
  Beans: 3.8,
  Peas: 3.9,
  Maize: 40,
  Potatoes: 42,
  'Sugar beet': 75,
};

export type CropRanking = {
  crop: string;
  /** The best first, with the mean of each field's yields in tonnes a hectare. */
  rows: { field: FieldRecord; avg: number; years: number }[];
  farmAvg: number;
  typical: number | null;
};

/** Which fields yield best, for each crop: the one grown in the most fields first. */
export function rankings(fields: readonly FieldRecord[], events: readonly FieldEvent[]): CropRanking[] {
  const yields = fields.flatMap((field) =>
    cropHistory(field, events).flatMap(({ crop, tHa }) =>
      tHa === null ? [] : { field, tHa, crop: COMMON_CROPS.find((common) => isSameCrop(common, crop)) ?? crop },
    ),
  );
  const mean = (all: readonly { tHa: number }[]) => all.reduce((sum, { tHa }) => sum + tHa, 0) / all.length;
  return [...groupBy(yields, ({ crop }) => crop)]
    .map(([crop, all]) => ({
      crop,
      rows: [...groupBy(all, ({ field }) => field)]
        .map(([field, own]) => ({ field, avg: mean(own), years: own.length }))
        .sort((a, b) => b.avg - a.avg),
      farmAvg: mean(all),
      typical: TYPICAL_T_HA[crop] ?? null,
    }))
    .sort((a, b) => b.rows.length - a.rows.length);
}

export const averageText = ({ farmAvg, typical }: CropRanking) =>
  `Farm average ${farmAvg.toFixed(1)} t/ha${typical === null ? '' : ` · UK about ${typical} t/ha`}`;

/** How much a field yields above or under the farm's average, in whole per cent. */
export const differenceOf = (avg: number, { farmAvg }: CropRanking) =>
  farmAvg ? Math.round(((avg - farmAvg) / farmAvg) * 100) : 0;

export const percent = (difference: number) => `${difference < 0 ? '' : '+'}${difference}%`;
