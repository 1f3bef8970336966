import type { LandFacts } from '@/lib/land/lookUps/facts';
import type { FieldRing } from '@/lib/land/lookUps/fieldRings';
import type { Actions } from '../host';
import { hash, pick } from '../play';

/** What a map shows: the part of all land that lies in it, in areas so many kilometres across. */
type Layer = { key: string; label: string; detail?: string; part: number; km: number };

const ANYWHERE: readonly Layer[] = [
  { key: 'lfa', label: 'Less Favoured Area, above the Moorland Line', part: 0.08, km: 12 },
  { key: 'flood', label: 'Part of it lies in Flood zone 3', detail: 'along the stream', part: 0.2, km: 1 },
  { key: 'peat', label: 'Deep peat', part: 0.06, km: 3 },
  { key: 'sm', label: 'Scheduled monument', detail: 'a barrow that never was', part: 0.03, km: 0.3 },
  { key: 'aw', label: 'Ancient woodland along its edge', part: 0.08, km: 0.5 },
  { key: 'np', label: 'Madeup Moors National Park', part: 0.08, km: 30 },
];

const grades = (key: string, label: string, names: readonly string[]) =>
  names.map((name) => ({ key, label: `${label}: ${name}`, part: 1, km: 2 }));
const ALC = ['2 (very good)', '3a (good)', '3b (good to moderate)', '4 (poor)'];

/** The maps of each country; `oneOf` are those of which every field is in one. */
const COUNTRIES: { [region: string]: { short: string; name: string; oneOf: Layer[]; own: Layer[] } } = {
  'GB-ENG': {
    short: 'en',
    name: 'England',
    oneOf: grades('alc', 'Predicted land grade', ALC),
    own: [
      { key: 'nvz', label: 'Nitrate Vulnerable Zone', part: 0.55, km: 15 },
      { key: 'sssi', label: 'Site of Special Scientific Interest', part: 0.05, km: 1 },
      { key: 'spz', label: 'Groundwater Source Protection Zone 2', part: 0.1, km: 3 },
    ],
  },
  'GB-WLS': {
    short: 'wa',
    name: 'Wales',
    oneOf: grades('alc', 'Predicted land grade', ALC),
    own: [
      { key: 'nvz', label: 'Control of Agricultural Pollution rules', detail: 'in all of Wales', part: 1, km: 1 },
      { key: 'sssi', label: 'Site of Special Scientific Interest', part: 0.06, km: 1 },
    ],
  },
  'GB-SCT': {
    short: 'sc',
    name: 'Scotland',
    oneOf: grades('landclass', 'Land grade', ['3.1', '3.2', '4.1', '5.2']),
    own: [
      { key: 'nvz', label: 'Nitrate Vulnerable Zone', part: 0.15, km: 15 },
      { key: 'sssi', label: 'Site of Special Scientific Interest', part: 0.08, km: 1 },
      { key: 'grazings', label: 'Common grazings', part: 0.1, km: 4 },
    ],
  },
  'GB-NIR': {
    short: 'ni',
    name: 'Northern Ireland',
    oneOf: [{ key: 'nap', label: 'Nutrients Action Programme', detail: 'in all the country', part: 1, km: 1 }],
    own: [{ key: 'assi', label: 'Area of Special Scientific Interest', part: 0.06, km: 1 }],
  },
};

export const landFacts: Actions<'fieldFacts'> = {
  fieldFacts: (_, { fields, region }) => ({
    fields: Object.fromEntries(fields.map((field) => [field.id, factsOf(field, region || 'GB-ENG')])),
  }),
};

const KM = 0.012; // of a degree, near enough

function factsOf({ ring }: FieldRing, region: string): LandFacts {
  const [lng, lat] = ring[0]!;
  const area = (km: number) => `${Math.floor(lng / km / KM)} ${Math.floor(lat / km / KM)}`;
  const country = COUNTRIES[region];
  const found = country && [
    pick(area(2), country.oneOf)!,
    ...country.own.concat(ANYWHERE).filter(({ key, part, km }) => hash(key, area(km)) < part),
  ];
  const height = Math.round(10 + 230 * hash('height', area(2)));
  const slope = pick(`slope ${area(0.3)}`, ['Flat', 'Slopes gently to the south', 'Slopes to the north-east', 'Steep']);
  return {
    layers: (found ?? []).map(({ key, label, detail }) => ({
      key: `${country!.short}.${key}`,
      label,
      detail,
      source: `made-up map of ${country!.name}`,
    })),
    terrain: { line: `${slope}, about ${height} m up`, source: 'made-up height model' },
  };
}
