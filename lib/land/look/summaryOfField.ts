/*
 * Turns one field record, with the farm's events and what was looked up of the field, into a flat
 * object of readable values. Empty or unmeasured values mostly become null, so that a gap isn't
 * taken for a real zero. The geometry is worked on here: each side gets a compass direction as
 * seen from the field's middle. Greenness is told from the first clear reading, with the change
 * and any hazy newer pass beside it.
 */
import { utcDay } from '@/lib/base/days';
import { cropHistory } from '@/lib/land/crops/crops';
import { sidesOf } from '@/lib/land/fence/fence';
import { factsLines, type LandFacts } from '@/lib/land/lookUps/facts';
import { greenChange, type GreenReading } from '@/lib/land/lookUps/greenness';
import { acres } from '@/lib/store/land/areaUnit';
import { badgeFor, type BadgeContext } from '@/lib/store/land/fieldBadges';
import type { FieldEvent } from '@/lib/store/land/fieldEvents';
import { LAND_USES, type FieldRecord } from '@/lib/store/land/fields';
import { hazardsOf } from '@/lib/store/land/hazards';
import { cornersOf, parseGeometry, type Point } from '@/lib/store/land/outlines';

type Known = {
  /** All the farm's. */
  events: readonly FieldEvent[];
  context: BadgeContext;
  today: string;
  readings?: readonly GreenReading[];
  facts?: LandFacts;
};

/** A field as the assistant is told of it. */
export function fieldSummary(field: FieldRecord, { events, context, today, readings, facts }: Known) {
  const badge = badgeFor(field, context, today);
  // An area of 0 counts as not measured: it becomes null here and stays null through both acres
  // and hectares.
  const ha = field.areaHa || null;
  // The gate is tested against null, not for truth, because longitude 0 is a real place.
  return {
    name: field.name,
    areaAc: rounded(ha && acres(ha), 1),
    areaHa: rounded(ha, 2),
    use: LAND_USES.find(({ key }) => key === field.landUse)?.label ?? null,
    crop: field.crop,
    soil: field.soil,
    holding: field.cph,
    rpaParcel: field.parcelRef,
    notes: field.notes,
    stockOutUntil: field.stockOutUntil,
    hazards: hazardsOf(field),
    gateMarked: field.gateLat !== null && field.gateLng !== null,
    status: badge.line || null,
    restedDays: badge.rested ?? null,
    wantsRestDays: badge.target ?? null,
    boundaryM: rounded(field.perimeterM || null, 0),
    sides: facingSides(field),
    greenness: greennessOf(readings),
    crops: cropHistory(field, events).map(({ year, crop, variety, planned = false, tHa, yieldText }) => ({
      year,
      crop,
      variety,
      planned,
      tHa: rounded(tHa, 1),
      yield: yieldText,
    })),
    onThisField: factsLines(facts).map(({ text, source }) => `${text} (${source})`),
  };
}

/**
 * Null passes straight through. With one decimal, 12.34 becomes 123.4, then 123, then 12.3.
 */
export const rounded = (value: number | null, decimals: number) =>
  value === null ? null : Math.round(value * 10 ** decimals) / 10 ** decimals;

/**
 * The order is part of the sum in facingSides: steps of 45 degrees anticlockwise from east, as
 * atan2 counts.
 */
const WAYS = ['east', 'north-east', 'north', 'north-west', 'west', 'south-west', 'south', 'south-east'] as const;

const middleOf = (points: readonly Point[]) =>
  [0, 1].map((axis) => points.reduce((sum, point) => sum + point[axis]!, 0) / points.length) as Point;

/** A field's sides, each with the way it lies from the field's middle. */
function facingSides(field: FieldRecord) {
  const outline = parseGeometry(field);
  const ring = outline ? cornersOf(outline) : [];
  const [lng, lat] = middleOf(ring);
  return sidesOf(ring).map(({ coords, m }) => {
    const half = (coords.length - 1) / 2;
    // Five points have their middle at index 2, taken twice; four points have it between indexes 1
    // and 2, which are averaged.
    const [sideLng, sideLat] = middleOf([coords[Math.floor(half)]!, coords[Math.ceil(half)]!]);
    // A degree of longitude is shorter than one of latitude, by about 0.62 at 52 degrees north.
    // Without the cosine, directions would lean towards east and west.
    const angle = Math.atan2(sideLat - lat, (sideLng - lng) * Math.cos((lat * Math.PI) / 180));
    // Due south is -90 degrees: -2 + 8 gives 6, "south". Adding 8 is needed since % keeps a minus
    // sign; it also brings both 180 and -180 degrees to 4, "west".
    return { faces: WAYS[(Math.round(angle / (Math.PI / 4)) + 8) % 8]!, metres: Math.round(m) };
  });
}

const dayOf = (time: string) => utcDay(new Date(time));

function greennessOf(readings: readonly GreenReading[] = []) {
  // Relies on the readings coming newest first, so the first clear one is the latest clear one.
  const now = readings.find(({ suspect }) => !suspect);
  if (!now) return null;
  const change = greenChange(readings);
  const [newest] = readings;
  return {
    ndvi: now.ndvi,
    taken: dayOf(now.taken),
    changePct: change?.pct ?? null,
    since: change && dayOf(change.since),
    hazyPassIgnored: newest?.suspect ? dayOf(newest.taken) : null,
  };
}
