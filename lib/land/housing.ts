import { withHead, type StockGroup } from '@/lib/store/herd/stockGroups';
import { buildingTypeOf } from '@/lib/store/land/buildings';
import { staysIn, type BadgeContext } from '@/lib/store/land/fieldBadges';
import type { FieldRecord } from '@/lib/store/land/fields';
import { headsAt } from '@/lib/store/land/whereStock';

/** Which stock is housed, and how long the slurry stores last with it. Fields among the rows count for nothing. */

type Stock = Pick<BadgeContext, 'stays' | 'groups'>;
type Housed = { group: StockGroup; head: number };

/** The groups that are in a building now. */
export function housedIn({ id }: Pick<FieldRecord, 'id'>, { stays, groups }: Stock): Housed[] {
  const heads = headsAt(staysIn(id, stays), groups);
  return groups.flatMap((group) => (heads.has(group) ? { group, head: heads.get(group)! } : []));
}

/** Breeding 30, Calf 12 */
export const housedWords = (housed: readonly Housed[]) =>
  housed.map(({ group, head }) => withHead(group.label, head)).join(', ');

/** The cubic metres of slurry that a head makes in a month, by its group. */
const MADE: { readonly [label: string]: number } = {
  Breeding: 1,
  Finishers: 0.8,
  'Store cattle': 0.8,
  Youngstock: 0.45,
  Calf: 0.15,
};

/** The slurry that the housed cattle make in a month. */
export function slurryPerMonth(rows: readonly FieldRecord[], stock: Stock) {
  const cattle = rows
    .filter(({ buildingType }) => buildingTypeOf(buildingType).housing)
    .flatMap((row) => housedIn(row, stock))
    .filter(({ group }) => group.kind === 'cattle');
  return {
    m3: cattle.reduce((sum, { group, head }) => sum + head * (MADE[group.label] ?? 0.8), 0),
    head: cattle.reduce((sum, { head }) => sum + head, 0),
  };
}

/** The room in the slurry stores in cubic metres, and the months that it lasts; null with no cattle housed. */
export function slurryRoom(rows: readonly FieldRecord[], stock: Stock) {
  const stores = rows.flatMap(({ buildingType, capacity, fillPct }) => {
    if (buildingTypeOf(buildingType).store !== 'slurry' || !capacity || capacity < 0) return [];
    const full = Math.min(100, Math.max(0, fillPct ?? 0)) / 100;
    return { capacity, free: capacity * (1 - full) };
  });
  const free = stores.reduce((sum, store) => sum + store.free, 0);
  const { m3: perMonth } = slurryPerMonth(rows, stock);
  return {
    stores: stores.length,
    capacity: stores.reduce((sum, { capacity }) => sum + capacity, 0),
    free,
    perMonth,
    months: perMonth > 0 ? free / perMonth : null,
  };
}
