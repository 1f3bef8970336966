import { addDays, daysBetween, isDay, localDay, utcDay } from '@/lib/base/days';
import { groupBy } from '@/lib/base/groupBy';
import { cropColour } from '@/lib/land/crops/cropColour';
import { cropNow } from '@/lib/land/crops/cropNow';
import { planYear } from '@/lib/land/crops/crops';
import { limeStatus, soilOf } from '@/lib/land/field/lime';
import { badgeFor, type BadgeContext, type FieldBadge } from '@/lib/store/land/fieldBadges';
import { eventsOf, type FieldEvent, type FieldEventKind } from '@/lib/store/land/fieldEvents';
import type { FieldRecord } from '@/lib/store/land/fields';
import { metaOrNone, setMeta } from '@/lib/store/meta';

/** What the farm map's fields can be coloured by. */
export const COLOUR_BY = [
  { key: 'stock', label: 'Stock', hint: 'Each group’s field in its colour' },
  { key: 'crop', label: 'Crop', hint: 'What’s growing, or planned, in each field' },
  { key: 'job', label: 'Last job', hint: 'The last thing done to each field, this past year' },
  { key: 'rest', label: 'Rest', hint: 'Which fields are ready to graze' },
  { key: 'lime', label: 'Lime', hint: 'Which fields need lime, from your soil tests' },
] as const;
export type ColourBy = (typeof COLOUR_BY)[number]['key'];

/** This phone's choice. */
export async function savedColourBy(): Promise<ColourBy> {
  const saved = await metaOrNone('mapColourBy');
  return COLOUR_BY.find(({ key }) => key === saved)?.key ?? 'stock';
}

/** A choice that can't be kept still holds while the map is open. */
export const saveColourBy = (key: ColourBy) => setMeta('mapColourBy', key).catch(() => {});

export type LegendRow = {
  label: string;
  colour: string;
  /** Of the fields that have it. */
  count: number;
};

/** Colours and a few words by the fields' ids; a field with nothing to show has neither. */
export type MapColouring = {
  tints: { [fieldId: string]: string };
  badges: { [fieldId: string]: string };
  key: LegendRow[];
};

type Look = { label: string; colour: string };

function colouring(
  fields: readonly FieldRecord[],
  lookOf: (field: FieldRecord) => (Look & { badge: string }) | null,
): MapColouring {
  const shown = fields.flatMap((field) => {
    const look = lookOf(field);
    return look ? { ...look, id: field.id } : [];
  });
  return {
    tints: Object.fromEntries(shown.map(({ id, colour }) => [id, colour])),
    badges: Object.fromEntries(shown.map(({ id, badge }) => [id, badge])),
    key: keyOf(shown),
  };
}

/** The legend: what most fields have first. */
const keyOf = (looks: readonly Look[]): LegendRow[] =>
  [...groupBy(looks, ({ label, colour }) => colour + label).values()]
    .map((same) => ({ label: same[0]!.label, colour: same[0]!.colour, count: same.length }))
    .sort((a, b) => b.count - a.count || a.label.localeCompare(b.label));

export const byCrop = (fields: readonly FieldRecord[], events: readonly FieldEvent[], now = new Date()) =>
  colouring(fields, (field) => {
    const current = cropNow(field, events, planYear(now), now);
    if (!current) return null;
    const { crop, planned } = current;
    return { label: crop, colour: cropColour(crop), badge: planned ? `${crop} · planned` : crop };
  });

const DRILLED = { label: 'Drilled', colour: '#4FC3F7' };
const SPREAD = { label: 'Slurry or muck', colour: '#D4A373' };
const JOBS: { readonly [Kind in FieldEventKind]?: Look } = {
  sown: DRILLED,
  reseeded: DRILLED,
  fertiliser: { label: 'Fertiliser', colour: '#7986CB' },
  slurry: SPREAD,
  muck: SPREAD,
  lime: { label: 'Limed', colour: '#ECEFF1' },
  spray: { label: 'Sprayed', colour: '#CE93D8' },
  cut: { label: 'Cut', colour: '#FFF59D' },
  harvest: { label: 'Harvested', colour: '#FFD54F' },
  topped: { label: 'Topped', colour: '#C5E1A5' },
  job: { label: 'Other job', colour: '#90A4AE' },
};
const CULTIVATED = { label: 'Ploughed or cultivated', colour: '#BCAAA4' };

/** Short words must stand alone, since a note names the contractor too: Carroll, Discovery. */
const CULTIVATION = /plough|cultivat|harrow|\bdisc(s|ed|ing)?\b|\broll(s|ed|er|ing)?\b|subsoil|min.?till/i;

const jobLook = ({ kind, note, product }: FieldEvent) =>
  kind === 'job' && CULTIVATION.test(`${note ?? ''} ${product ?? ''}`) ? CULTIVATED : JOBS[kind];

/** The last thing done to each field within a year. */
export function byLastJob(fields: readonly FieldRecord[], events: readonly FieldEvent[], now = new Date()) {
  const today = localDay(now);
  const yearAgo = addDays(today, -365);
  return colouring(fields, (field) => {
    const last = eventsOf(field.id, events)
      .filter((event) => isDay(event.happenedOn) && event.happenedOn >= yearAgo && event.happenedOn <= today)
      .filter(jobLook)
      .reduce<FieldEvent | null>((latest, event) => (latest && !isLater(event, latest) ? latest : event), null);
    const look = last && jobLook(last);
    return look ? { ...look, badge: `${look.label} · ${ago(daysBetween(last.happenedOn, today))}` } : null;
  });
}

const isLater = (a: FieldEvent, b: FieldEvent) =>
  a.happenedOn === b.happenedOn ? a.createdAt > b.createdAt : a.happenedOn > b.happenedOn;

function ago(days: number) {
  if (!days) return 'today';
  if (days < 14) return `${days}d`;
  return days < 60 ? `${Math.round(days / 7)}wk` : `${Math.round(days / 30)}mo`;
}

const RESTS: { readonly [Kind in FieldBadge['kind']]: Look | null } = {
  grazing: { label: 'Stock in', colour: '#4FC3F7' },
  ready: { label: 'Ready', colour: '#AED581' },
  nearly: { label: 'Nearly ready', colour: '#FFF176' },
  resting: { label: 'Resting', colour: '#EF9A9A' },
  stockout: { label: 'Keep stock out', colour: '#B0BEC5' },
  shut: { label: 'Shut up for cutting', colour: '#CE93D8' },
  unknown: null,
};

export const byRest = (fields: readonly FieldRecord[], context: BadgeContext, now = new Date()) =>
  colouring(fields, (field) => {
    const { kind, text } = badgeFor(field, context, utcDay(now));
    const look = RESTS[kind];
    return look && { ...look, badge: text };
  });

/** Nothing until the farm has a soil test: every field would be grey. */
export const byLime = (fields: readonly FieldRecord[], events: readonly FieldEvent[], now = new Date()) =>
  colouring(events.some((event) => soilOf(event)?.ph) ? fields : [], (field) => limeStatus(field, events, now));
