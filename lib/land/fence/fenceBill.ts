import { fmtCount } from '@/lib/base/format';
import { groupBy } from '@/lib/base/groupBy';
import { lengthText } from '@/lib/store/land/areaUnit';
import type { FenceSide } from './fence';

/** What a fence is made of, and how much of it a farmer orders. */

export type FenceType = {
  key: string;
  label: string;
  /** The metres between stakes, unless the farmer wants others. */
  spacing: number;
  netting?: true;
  /** Strands of barbed wire. */
  barb?: number;
  rails?: number;
  electric?: true;
  /** Strands of an electric fence. */
  plain?: number;
  /** The size or kind of its stakes. */
  stake: string;
};

const SOFT = 'wooden or plastic stakes';

export const FENCES = [
  { key: 'net1', label: 'Stock netting + 1 barb', spacing: 3, netting: true, barb: 1, stake: '1.7 m × 75–100 mm' },
  { key: 'net2', label: 'Stock netting + 2 barb', spacing: 3, netting: true, barb: 2, stake: '1.8 m × 75–100 mm' },
  { key: 'barb3', label: 'Barbed wire, 3 strand', spacing: 3, barb: 3, stake: '1.7 m × 75–100 mm' },
  { key: 'rail', label: 'Post and rail', spacing: 1.8, rails: 3, stake: '2.1 m × 125 mm (rails 3.6 m)' },
  { key: 'elec2', label: 'Electric, 2 strand', spacing: 10, electric: true, plain: 2, stake: SOFT },
  { key: 'elec3', label: 'Electric, 3 strand', spacing: 8, electric: true, plain: 3, stake: SOFT },
] as const satisfies readonly FenceType[];

export const fenceOf = (key?: string | null): FenceType => FENCES.find((fence) => fence.key === key) ?? FENCES[0];

export type MaterialLine = {
  what: string;
  /** 0 for as much as it takes. */
  qty: number;
  note?: string;
};

export type FenceBill = {
  metres: number;
  /** Without the gateways. */
  runM: number;
  lines: MaterialLine[];
};

const GATE_M = 3.66; // 12 ft
const STRAINER_M = 150;
const RAIL_M = 3.6;
const JOINS = 1.05;
const REEL_JOINS = 1.1;
const TO_SUIT: MaterialLine = { what: 'Staples and tying wire', qty: 0, note: 'to suit' };

/** The sides' own posts: where they end, and on the way along a long one. */
function postsOf(sides: readonly FenceSide[]) {
  const ends = sides.flatMap(({ coords }) => [coords[0]!, coords.at(-1)!]);
  const places = [...groupBy(ends, ([lng, lat]) => `${lng.toFixed(6)} ${lat.toFixed(6)}`).values()];
  const corners = places.filter((meeting) => meeting.length > 1).length;
  const free = places.length - corners;
  const between = sides.reduce((sum, { m }) => sum + Math.max(0, Math.ceil(m / STRAINER_M) - 1), 0);
  return { between, strainers: corners + free + between, struts: 2 * corners + free + 2 * between };
}

/** What fencing these sides takes. */
export function billOf(
  sides: readonly FenceSide[],
  type: FenceType,
  gateways: number,
  spacing = type.spacing,
): FenceBill {
  const metres = sides.reduce((sum, { m }) => sum + m, 0);
  const runM = Math.max(0, metres - GATE_M * gateways);
  const { between, strainers, struts } = postsOf(sides);
  const places = sides.reduce((sum, { m }) => sum + Math.max(1, Math.ceil(m / spacing)), 0);
  const stakes = Math.max(0, places - sides.length - between - gateways);
  const gatePosts = 2 * gateways;
  /** Rolls of so many metres, never none. */
  const rolls = (m: number, each: number) => Math.max(1, Math.ceil(m / each));
  const { barb = 0, rails = 0, plain = 0 } = type;

  const posts = strainers + gatePosts;
  const materials: MaterialLine[] = type.electric
    ? [
        { what: 'Stakes', qty: stakes + strainers, note: type.stake },
        { what: 'Corner and end posts (wooden)', qty: posts, note: '2.1 m × 125 mm' },
        { what: 'Reels of wire or polytape (500 m)', qty: rolls(plain * runM * REEL_JOINS, 500) },
        { what: 'Insulators', qty: (stakes + strainers + posts) * plain },
        { what: 'Gate handles', qty: gateways * plain },
        { what: 'Energiser', qty: 1, note: 'if there isn’t one on this run' },
      ]
    : [
        { what: 'Stakes', qty: stakes, note: type.stake },
        { what: 'Strainers', qty: strainers, note: '2.4 m × 150 mm' },
        { what: 'Struts', qty: struts + gatePosts, note: '2.1 m × 100 mm' },
        { what: 'Gate posts (hanging + shutting)', qty: gatePosts, note: '2.4 m × 200 mm' },
        { what: '12 ft gates', qty: gateways },
        {
          what: 'Rolls of stock netting (100 m)',
          qty: type.netting ? rolls(runM * JOINS, 100) : 0,
          note: 'C8/80/15 for cattle and sheep',
        },
        { what: 'Coils of barbed wire (200 m)', qty: barb && rolls(barb * runM * JOINS, 200) },
        { what: 'Rails (3.6 m)', qty: Math.ceil(runM / RAIL_M) * rails },
      ];
  const lines = materials.filter(({ qty }) => qty > 0);
  return { metres, runM, lines: type.electric ? lines : [...lines, TO_SUIT] };
}

/** The list that a merchant or a contractor is sent. */
export const billText = ({ metres, lines }: FenceBill, type: FenceType, gateways: number, spacing = type.spacing) =>
  [
    [type.label, lengthText(metres), gateways > 0 && fmtCount(gateways, 'gateway'), `stakes every ${spacing} m`]
      .filter(Boolean)
      .join(' · '),
    ...lines.map(({ what, qty, note }) => `- ${qty ? `${qty} × ` : ''}${what}${note ? ` (${note})` : ''}`),
    'Quantities are about — 5% added to rolls and coils for joins.',
  ].join('\n');
