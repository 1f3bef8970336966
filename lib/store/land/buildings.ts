import { fmtExactQty } from '@/lib/base/format';

export type BuildingType =
  | 'cattle_shed'
  | 'sheep_shed'
  | 'pens'
  | 'yard'
  | 'slurry_store'
  | 'lagoon'
  | 'clamp'
  | 'muck'
  | 'feed'
  | 'fuel'
  | 'chem'
  | 'workshop'
  | 'other';

type BuildingTypeRow = {
  key: BuildingType;
  label: string;
  /** What its capacity is counted in. */
  unit: string | null;
  /** Whether stock are kept in it. */
  housing?: true;
  store?: 'slurry' | 'silage' | 'muck';
};

const OTHER: BuildingTypeRow = { key: 'other', label: 'Other building', unit: null };

export const BUILDING_TYPES: readonly BuildingTypeRow[] = [
  { key: 'cattle_shed', label: 'Cattle shed', unit: 'head', housing: true },
  { key: 'sheep_shed', label: 'Sheep shed', unit: 'head', housing: true },
  { key: 'pens', label: 'Calving / lambing pens', unit: 'pens', housing: true },
  { key: 'yard', label: 'Yard', unit: 'head', housing: true },
  { key: 'slurry_store', label: 'Slurry store', unit: 'm³', store: 'slurry' },
  { key: 'lagoon', label: 'Lagoon', unit: 'm³', store: 'slurry' },
  { key: 'clamp', label: 'Silage clamp', unit: 'tonnes', store: 'silage' },
  { key: 'muck', label: 'Muck heap / midden', unit: 'tonnes', store: 'muck' },
  { key: 'feed', label: 'Feed / grain store', unit: 'tonnes' },
  { key: 'fuel', label: 'Fuel store', unit: 'litres' },
  { key: 'chem', label: 'Chemical / medicine store', unit: null },
  { key: 'workshop', label: 'Workshop / machinery', unit: null },
  OTHER,
];

export const buildingTypeOf = (key?: string | null) => BUILDING_TYPES.find((type) => type.key === key) ?? OTHER;

type Holds = { buildingType: BuildingType | null; capacity: number | null; capacityUnit: string | null };

/** What a building has room for: 1,200 m³ */
export function capacityText({ buildingType, capacity, capacityUnit }: Holds) {
  if (!capacity) return '';
  return [fmtExactQty(capacity, 'each'), capacityUnit || buildingTypeOf(buildingType).unit].filter(Boolean).join(' ');
}
