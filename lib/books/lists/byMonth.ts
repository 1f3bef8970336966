import { groupBy } from '@/lib/base/groupBy';
import { sumOf } from '@/lib/base/money';
import { monthInFull } from '@/lib/base/when';

export type MonthGroup<Item> = {
  /** YYYY-MM, or 0000-00 for what has no day. */
  key: string;
  label: string;
  /** In the order given. */
  list: Item[];
  /** In pounds. */
  total: number;
};

const NO_DATE = '0000-00';

/** A day may be missing, or be words as they were typed: "end of month". */
const monthOf = (day: string | null) => /^\d{4}-(?:0[1-9]|1[0-2])/.exec(day ?? '')?.[0] ?? NO_DATE;

/** Files items by month, the latest first; those without a day come last. */
export const byMonth = <Item>(
  items: readonly Item[],
  dayOf: (item: Item) => string | null,
  amountOf: (item: Item) => number | null,
): MonthGroup<Item>[] =>
  [...groupBy(items, (item) => monthOf(dayOf(item)))]
    .map(([key, list]) => ({
      key,
      label: key === NO_DATE ? 'No date' : monthInFull(key),
      list,
      total: sumOf(list.map((item) => amountOf(item) ?? 0)),
    }))
    .sort((a, b) => (a.key < b.key ? 1 : -1));
