import { fmtCount } from '@/lib/base/format';
import { lengthText } from '@/lib/store/land/areaUnit';
import type { FieldRecord } from '@/lib/store/land/fields';
import { parseGeometry, polygonsOf, type Outline, type Point } from '@/lib/store/land/outlines';
import { sidesOf, sidesOfLine, type FencePlan, type FenceSide } from './fence';
import { billOf, billText, fenceOf, type FenceBill, type FenceType } from './fenceBill';

/** What the farmer has chosen of a fence. The sides and the new line are both kept while the other is being planned. */
type Fencing = {
  mode: 'sides' | 'line';
  fieldId: string | null;
  /** The keys of the chosen sides. */
  sides: readonly string[];
  line: readonly Point[];
  fence: string;
  /** Null for the fence's own. */
  spacing: number | null;
  gateways: number;
};

export const newFencing = (fieldId?: string): Fencing => ({
  mode: 'sides',
  fieldId: fieldId || null,
  sides: [],
  line: [],
  fence: 'net1',
  spacing: null,
  gateways: 0,
});

export type FenceInHand = {
  field: FieldRecord | null;
  /** All that could be fenced: the field's sides, or the runs of the new line. */
  runs: readonly FenceSide[];
  chosen: readonly FenceSide[];
  type: FenceType;
  spacing: number;
  gateways: number;
  /** Null until something is to be fenced. */
  bill: FenceBill | null;
};

export function fenceInHand(fencing: Fencing, fields: readonly FieldRecord[]): FenceInHand {
  const { mode, fieldId, sides, line, gateways } = fencing;
  const found = mode === 'sides' ? fields.find(({ id }) => id === fieldId) : undefined;
  const outline = found && parseGeometry(found);
  const field = outline ? found : null; // without an outline it has no sides to tap
  const runs = mode === 'line' ? sidesOfLine(line) : outline ? sidesRound(outline, `${fieldId}:`) : [];
  const chosen = mode === 'line' ? runs : runs.filter(({ key }) => sides.includes(key));
  const type = fenceOf(fencing.fence);
  const spacing = fencing.spacing ?? type.spacing;
  const bill = chosen.length ? billOf(chosen, type, gateways, spacing) : null;
  return { field, runs, chosen, type, spacing, gateways, bill };
}

/** The sides of all of a field's pieces: a lane may cut it in two. */
const sidesRound = (outline: Outline, prefix: string) =>
  polygonsOf(outline).flatMap(([outside = []], i) => sidesOf(outside, i ? `${prefix}${i}:` : prefix));

export const spacingsFor = ({ electric, rails }: FenceType) =>
  electric ? [6, 8, 10, 12] : rails ? [1.8] : [2.5, 3, 3.5];

export function fencingBanner({ mode }: Fencing, { field, chosen, bill }: FenceInHand) {
  const length = bill && lengthText(bill.metres);
  if (mode === 'line') return length ?? 'Tap along where the fence will go';
  if (!field) return 'Tap the field you’re fencing';
  return length ? `${fmtCount(chosen.length, 'side')} · ${length}` : 'Tap the sides being fenced';
}

const fenceWords = ({ bill, type, gateways, spacing }: FenceInHand) =>
  bill ? billText(bill, type, gateways, spacing) : '';

/** What a merchant is sent. */
export const merchantList = (fence: FenceInHand) =>
  `Fencing materials${fence.field ? ` for ${fence.field.name}` : ''}:\n${fenceWords(fence)}`;

/** What goes on to the contractor's job. */
export const planOf = (fence: FenceInHand): FencePlan => ({
  fieldIds: fence.field ? [fence.field.id] : [],
  lines: fence.chosen.map(({ coords }) => coords),
  what: fenceWords(fence),
});
