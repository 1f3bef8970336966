import { fmtQty } from '@/lib/base/format';
import { readAmount } from '@/lib/base/readNumber';
import { pack } from '@/lib/base/regions';
import { buildingTypeOf, capacityText } from '@/lib/store/land/buildings';
import { badgeContext, type BadgeContext } from '@/lib/store/land/fieldBadges';
import { getField, listBuildings, type FieldRecord } from '@/lib/store/land/fields';
import { housedIn, housedWords, slurryRoom } from './housing';

/** The hazards that are offered for a building. */
export const BUILDING_HAZARDS = ['Low door', 'Tight turn', 'Soft yard', 'Overhead wires', 'Bull in here'] as const;

/** How full a store may be said to be, in per cent. */
export const FILLS = [
  { key: '0', label: 'Empty' },
  { key: '25', label: '25%' },
  { key: '50', label: '50%' },
  { key: '75', label: '75%' },
  { key: '100', label: 'Full' },
];

/** What the records say of a building, with all others, since they share the slurry; null where there is no such one. */
export async function readBuilding(id: string) {
  const [building, buildings, context] = await Promise.all([getField(id), listBuildings(), badgeContext()]);
  return building && { building, buildings, context };
}
export type BuildingRead = NonNullable<Awaited<ReturnType<typeof readBuilding>>>;

/** The capacity that was typed; null where that is no number above 0. */
export const readCapacity = (typed: string) => Math.max(0, readAmount(typed)) || null;

/** Who is in a building now, or what it holds; null where there is nothing to say. */
export function contentsLine(building: FieldRecord, context: BadgeContext) {
  const { capacity, fillPct } = building;
  const { housing, unit } = buildingTypeOf(building.buildingType);
  if (housing) {
    const housed = housedIn(building, context);
    if (!housed.length) return 'Empty';
    const head = housed.reduce((sum, group) => sum + group.head, 0);
    const room = capacity && unit === 'head' ? ` of ${capacity}` : ''; // how many go into a pen nobody says
    return `${head} in now${room}: ${housedWords(housed)}`;
  }
  if (!capacity || !unit) return null;
  const full = fillPct === null ? '' : ` · ${Math.round(fillPct)}% full`;
  return `Holds ${capacityText({ ...building, capacityUnit: unit })}${full}`;
}

/** Short of this many months of room, the farmer is warned. */
const ENOUGH = 5;

/** How long the farm's slurry stores last with what is known of this one; null with no cattle housed. */
export function slurryWords(building: FieldRecord, buildings: readonly FieldRecord[], context: BadgeContext) {
  const rows = buildings.map((row) => (row.id === building.id ? building : row));
  const { months, free, perMonth } = slurryRoom(rows, context);
  if (months === null) return null;
  const whole = Math.floor(months);
  const { under, months: needed } = pack().land.slurryStorage;
  const isShort = months < ENOUGH;
  return {
    room: `About ${whole || '<1'} month${whole === 1 ? '' : 's'} of room`,
    sums: `${cubic(free)} free across your slurry stores · cattle housed now make about ${cubic(perMonth)} a month.`,
    isShort,
    rule: isShort
      ? `${under} you need room for at least ${needed} months of cattle slurry (from October). Rain on an open store adds to it.`
      : `${under}: room for ${needed} months of cattle slurry. Rain on an open store isn't counted here.`,
  };
}

const cubic = (m3: number) => `${fmtQty(m3, 'each')} m³`;
