import { daysBetween, isDay, todayIso } from '@/lib/base/days';
import { inGroups } from '@/lib/base/groupBy';
import { shortDay } from '@/lib/base/when';
import type { Db } from '@/lib/store/db';
import { listGroups, namedApart, withHead, type StockGroup } from '@/lib/store/herd/stockGroups';
import { listCuts, type FieldEvent } from './fieldEvents';
import { isBuilding, type FieldRecord } from './fields';
import { grassFactor } from './grazing';
import { daysIn, headsAt, isOpenStay, listStays, whereNow, type GrazingStay } from './whereStock';

/** How ready each field is to be grazed again. */

/** All that badges need, gathered once for many fields. */
export type BadgeContext = {
  stays: readonly GrazingStay[];
  groups: readonly StockGroup[];
  /** When grass was cut, and where. */
  cuts: readonly Pick<FieldEvent, 'fieldId' | 'happenedOn'>[];
  factor: number;
  /** The rain of the last 48 hours in millimetres. */
  rain48: number | null;
};

export type FieldBadge = {
  kind: 'grazing' | 'stockout' | 'shut' | 'ready' | 'nearly' | 'resting' | 'unknown';
  soft?: boolean;
  rested?: number;
  target?: number;
  /** A few words for the map. */
  text: string;
  /** A sentence for the field's own screen. */
  line: string;
};

export async function badgeContext(rain48: number | null = null, open?: Db): Promise<BadgeContext> {
  const [stays, groups, cuts, factor] = await Promise.all([
    listStays(open),
    listGroups(open),
    listCuts(open),
    grassFactor(open),
  ]);
  return { stays, groups: namedApart(groups), cuts, factor, rain48 };
}

const monthOf = (day: string) => Number(day.slice(5, 7));

/** The days that grass wants to rest by the time of year, before the farm's own factor. */
export function restTarget(day = todayIso()) {
  const month = monthOf(day);
  if (month >= 3 && month <= 5) return 21;
  if (month >= 6 && month <= 8) return 26;
  return month === 9 || month === 10 ? 33 : 60;
}

/** A field's stays and cuts, out of all the farm's. */
export const staysIn = inGroups((stay: GrazingStay) => stay.fieldId);
const cutsOf = inGroups((cut: BadgeContext['cuts'][number]) => cut.fieldId);

const latest = (days: readonly (string | null)[]) => days.filter(isDay).sort().at(-1);

/** The last day on which a field's grass was cut. Straw is baled off a crop's stubble, which doesn't grow again. */
const lastCut = ({ id, landUse }: FieldRecord, { cuts }: BadgeContext, today: string) =>
  landUse === 'crop'
    ? undefined
    : latest(cutsOf(id, cuts).flatMap(({ happenedOn }) => (happenedOn <= today ? happenedOn : [])));

/** Until when stock is to be kept out of a field, where that day is still to come. */
export const keepOutLine = ({ stockOutUntil }: Pick<FieldRecord, 'stockOutUntil'>, today = todayIso()) =>
  isDay(stockOutUntil) && stockOutUntil > today ? `Keep stock out until ${shortDay(stockOutUntil)}` : null;

export function badgeFor(field: FieldRecord, context: BadgeContext, today = todayIso()): FieldBadge {
  const soft = /heavy|clay|peat/i.test(field.soil ?? '') && (context.rain48 ?? 0) >= 15;
  const stays = staysIn(field.id, context.stays);
  const current = stays.filter(isOpenStay);
  const keepOut = keepOutLine(field, today);
  if (current.length) {
    const { text, line } = whoGrazes(current, context.groups, today);
    const lines = [line, keepOut, soft && 'Ground likely soft after the rain'];
    return { kind: 'grazing', soft, text, line: lines.filter(Boolean).join('. ') };
  }
  if (isBuilding(field)) return { kind: 'unknown', text: '', line: '' };
  if (keepOut) return { kind: 'stockout', text: `Stock out till ${shortDay(field.stockOutUntil!)}`, line: keepOut };

  const { landUse } = field;
  const month = monthOf(today);
  const cutOn = lastCut(field, context, today);
  const isCut = !!cutOn && cutOn >= `${today.slice(0, 4)}-03-01`;
  if ((landUse === 'silage' || landUse === 'hay') && month >= 3 && month <= 7 && !isCut)
    return { kind: 'shut', text: 'Shut up', line: `Shut up for ${landUse} — not for grazing till it's cut` };

  const restsFrom = latest([...stays.map(({ outOn }) => outOn), cutOn ?? null]);
  if (!restsFrom)
    return {
      kind: 'unknown',
      soft,
      text: '',
      line: 'No grazing on record yet. Move a group in or out to start its clock.',
    };
  const rested = Math.max(0, daysBetween(restsFrom, today));
  const target = Math.round(restTarget(today) * context.factor);
  const rest = { soft, rested, target };
  if (rested >= target)
    return {
      ...rest,
      kind: 'ready',
      text: soft ? 'Ready · soft' : 'Ready',
      line: `Rested ${rested} days (it wants about ${target} now) — ready${soft ? ', but heavy ground after the rain' : ''}`,
    };
  const line = `Rested ${rested} of about ${target} days`;
  return rested >= target * 0.75
    ? { ...rest, kind: 'nearly', text: `${target - rested}d to go`, line: `${line} — nearly ready` }
    : { ...rest, kind: 'resting', text: `Resting ${rested}d`, line };
}

/** Who is in a field by its open stays, with the newest first. */
function whoGrazes(current: readonly GrazingStay[], groups: readonly StockGroup[], today: string) {
  const labels = [...headsAt(current, groups)].map(([{ label }, head]) => withHead(label, head));
  if (!labels.length) labels.push('Stock');
  const [first] = current.filter(({ inOn }) => isDay(inOn)).sort((a, b) => (a.inOn < b.inOn ? -1 : 1));
  const since = first ? ` since ${shortDay(first.inOn)} — day ${daysIn(first, today) + 1}` : '';
  return { text: labels.join(' · '), line: `${labels.join(' and ')} in${since}` };
}

/** Where a group could go next: the most rested field, on the holding that it is on where there is one. */
export function nextFieldFor(
  group: StockGroup,
  fields: readonly FieldRecord[],
  context: BadgeContext,
  today = todayIso(),
): { field: FieldRecord; badge: FieldBadge } | null {
  const stay = whereNow(context.stays).get(group.key);
  const here = fields.find(({ id }) => id === stay?.fieldId);
  const away = (field: FieldRecord) => Number((field.cph ?? '') !== (here?.cph ?? ''));
  const rest = ({ rested = 0, target = 1 }: FieldBadge) => rested / target;
  const [best] = fields
    .filter((field) => field !== here && (!field.landUse || field.landUse === 'grazing' || field.landUse === 'mixed'))
    .map((field) => ({ field, badge: badgeFor(field, context, today) }))
    .filter(({ badge }) => (badge.kind === 'ready' || badge.kind === 'nearly') && !badge.soft)
    .sort((a, b) => away(a.field) - away(b.field) || rest(b.badge) - rest(a.badge));
  return best ?? null;
}
