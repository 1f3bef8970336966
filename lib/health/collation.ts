import { addDays, addMonths, todayIso } from '@/lib/base/days';
import { collateMedicines, type MedicineUse } from '@/lib/store/health/medicines';

/** The medicines used over some months, added up for the vet to go through. */

export const RANGES = ['twelve', 'thisYear', 'lastYear'] as const;
export type RangeKey = (typeof RANGES)[number];
export type CollationRange = { key: RangeKey; from: string; to: string; label: string };

/** The first and the last day of a range. */
export function range(key: RangeKey, today = todayIso()): CollationRange {
  if (key === 'twelve') return { key, from: addMonths(addDays(today, 1), -12), to: today, label: 'Last 12 months' };
  const year = Number(today.slice(0, 4));
  if (key === 'thisYear') return { key, from: `${year}-01-01`, to: today, label: 'This year' };
  return { key, from: `${year - 1}-01-01`, to: `${year - 1}-12-31`, label: String(year - 1) };
}

export type Collation = {
  from: string;
  to: string;
  uses: MedicineUse[];
  /** How each product was marked when the farmer came to these dates, by its key. */
  marks: ReadonlyMap<string, boolean | null>;
};

/**
 * Makes the reader of a screen that groups the products by their marks. A product that is marked anew stays in its group,
 * and so under the farmer's thumb, until another range is read.
 */
export function collationReader() {
  let marks = new Map<string, boolean | null>();
  let last: RangeKey | undefined;
  return async (key: RangeKey): Promise<Collation> => {
    const { from, to } = range(key);
    const uses = await collateMedicines(from, to);
    const now = uses.map((use) => [use.key, use.antibiotic] as const);
    marks = new Map([...now, ...(key === last ? marks : [])]);
    last = key;
    return { from, to, uses, marks };
  };
}
