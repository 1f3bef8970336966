import { daysBetween, isDay, todayIso } from '@/lib/base/days';
import { inGroups } from '@/lib/base/groupBy';
import { shortDay } from '@/lib/base/when';
import type { Db } from '@/lib/store/db';
import { listGroups, type StockGroup } from '@/lib/store/herd/stockGroups';
import { isBuilding, type FieldRecord } from './fields';
import { daysIn, grassFactor, isOpenStay, listStays, whereNow, type GrazingStay } from './grazing';

/** How ready each field is to be grazed again. */

/** All that badges need, gathered once for many fields. */
export type BadgeContext = {
  stays: readonly GrazingStay[];
  groups: readonly StockGroup[];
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
  const [stays, groups, factor] = await Promise.all([listStays(open), listGroups(open), grassFactor(open)]);
  return { stays, groups, factor, rain48 };
}

const monthOf = (day: string) => Number(day.slice(5, 7));

/** The days that grass wants to rest by the time of year, before the farm's own factor. */
export function restTarget(day = todayIso()) {
  const month = monthOf(day);
  if (month >= 3 && month <= 5) return 21;
  if (month >= 6 && month <= 8) return 26;
  return month === 9 || month === 10 ? 33 : 60;
}

/** A field's stays, out of all the farm's. */
const staysIn = inGroups((stay: GrazingStay) => stay.fieldId);

export function badgeFor(field: FieldRecord, context: BadgeContext, today = todayIso()): FieldBadge {
  const soft = /heavy|clay|peat/i.test(field.soil ?? '') && (context.rain48 ?? 0) >= 15;
  const stays = staysIn(field.id, context.stays);
  const current = stays.filter(isOpenStay);
  if (current[0]) return grazingBadge(current as [GrazingStay], context.groups, soft, today);
  if (isBuilding(field)) return { kind: 'unknown', text: '', line: '' };

  const { stockOutUntil, landUse } = field;
  if (isDay(stockOutUntil) && stockOutUntil > today) {
    const until = shortDay(stockOutUntil);
    return { kind: 'stockout', text: `Stock out till ${until}`, line: `Keep stock out until ${until}` };
  }
  const month = monthOf(today);
  if ((landUse === 'silage' || landUse === 'hay') && month >= 3 && month <= 7)
    return { kind: 'shut', text: 'Shut up', line: `Shut up for ${landUse} — not for grazing till it's cut` };

  const [grazedOn] = stays
    .flatMap(({ outOn }) => (isDay(outOn) ? outOn : []))
    .sort()
    .slice(-1);
  if (!grazedOn)
    return {
      kind: 'unknown',
      soft,
      text: '',
      line: 'No grazing on record yet. Move a group in or out to start its clock.',
    };
  const rested = Math.max(0, daysBetween(grazedOn, today));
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

function grazingBadge(
  stays: readonly [GrazingStay, ...GrazingStay[]],
  groups: readonly StockGroup[],
  soft: boolean,
  today: string,
): FieldBadge {
  const labels = stays.map(({ groupKey, headCount }) => {
    const group = groups.find(({ key }) => key === groupKey);
    return `${group?.label ?? 'Stock'} ${headCount ?? group?.count ?? ''}`.trim();
  });
  const [first] = stays;
  const since = isDay(first.inOn) ? ` since ${shortDay(first.inOn)} — day ${daysIn(first, today) + 1}` : '';
  return {
    kind: 'grazing',
    soft,
    text: labels.join(' · '),
    line: `${labels.join(' and ')} in${since}${soft ? '. Ground likely soft after the rain' : ''}`,
  };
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
