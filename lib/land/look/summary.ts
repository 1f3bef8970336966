/*
 * Builds one plain object that tells an assistant of the whole farm: fields, stock, field records,
 * buildings, slurry room, contractors' jobs and weather. The stored lists are read together at the
 * start, then handed down to small functions that each shape one section. The stock, building and
 * slurry sections share one badge context, as do the fields, so they all rest on the same picture
 * of where the animals are. Satellite greenness is fetched after the other reads, as it needs the
 * list of fields first. Ids become names through a single lookup that serves stock, records and
 * jobs alike.
 */
import { todayIso } from '@/lib/base/days';
import { growing } from '@/lib/land/crops/crops';
import { housedIn, slurryRoom } from '@/lib/land/housing';
import { savedFacts } from '@/lib/land/lookUps/facts';
import { fieldGreenness, savedGreenness } from '@/lib/land/lookUps/greenness';
import { savedWeather } from '@/lib/land/weather/weather';
import { atMost } from '@/lib/link/atMost';
import { breath } from '@/lib/link/slices';
import { buildingTypeOf, capacityText } from '@/lib/store/land/buildings';
import { badgeContext, nextFieldFor, type BadgeContext } from '@/lib/store/land/fieldBadges';
import { listFieldEvents } from '@/lib/store/land/fieldEvents';
import { listJobs } from '@/lib/store/land/fieldJobs';
import { isBuilding, listFields, type FieldRecord } from '@/lib/store/land/fields';
import { hazardsOf } from '@/lib/store/land/hazards';
import { latestReplies } from '@/lib/store/land/jobReplies';
import { herdsOf } from '@/lib/store/land/whereStock';
import { fieldSummary, rounded } from './summaryOfField';
import { weatherSummary } from './summaryOfWeather';
import { jobSummary, recordSummary, type NameOf } from './summaryOfWork';

/** The land as the assistant is told of it. */
export type LandSummary = NonNullable<Awaited<ReturnType<typeof landForTovo>>>;

/** So many fields are looked at before the screen may draw again. */
const SLICE = 25;

/**
 * Gathers all that the phone knows of the land; null where there is nothing on the map, and no contractor was sent a job. News
 * from the satellites is waited for no longer than `patience`, in seconds: what was last known of them stands in its place.
 */
export async function landForTovo(today = todayIso(), patience = 90) {
  // None of these reads needs another's result, so they run side by side. If one rejects, the
  // whole call rejects; the catch further down covers the satellite look-up alone.
  const [places, events, jobs, replies, context, facts, weather] = await Promise.all([
    listFields(false, 'all'),
    listFieldEvents(),
    listJobs(),
    latestReplies(),
    badgeContext(),
    savedFacts(),
    savedWeather(),
  ]);
  // Jobs by themselves are enough to go on, so the steps below must also work with no fields at
  // all.
  if (!places.length && !jobs.length) return null;
  const fields = places.filter((place) => !isBuilding(place));
  // A failed look-up is turned into null, and null falls back to the saved readings. Those may be
  // missing too, hence the optional access in the loop.
  const greenness = (await atMost(patience, fieldGreenness(fields)).catch(() => null)) ?? (await savedGreenness());
  // Made from all places, not just the fields, because a record or a stay can belong to a
  // building.
  const names = new Map(places.map(({ id, name }) => [id, name]));
  const nameOf: NameOf = (id) => names.get(id) ?? '(deleted)';
  const told = [];
  for (const field of fields) {
    // The list grows by one for each field, so the pause comes at lengths 24, 49 and 74, that is
    // before the 25th, 50th and 75th field. A farm with 24 fields or fewer goes through without
    // one.
    if (told.length % SLICE === SLICE - 1) await breath();
    const { id } = field;
    told.push(
      fieldSummary(field, { events, context, today, readings: greenness?.fields[id], facts: facts?.fields[id] }),
    );
  }
  // The first forty jobs are told, in the order that listJobs gives them. Each may have to read
  // its bill, so they are awaited together.
  return {
    explained: EXPLAINED,
    fields: told,
    stock: stockSummary(fields, context, nameOf, today),
    records: recordSummary(events, nameOf, today),
    buildings: places.filter(isBuilding).map((building) => buildingSummary(building, context)),
    slurry: slurrySummary(places, context),
    contractorJobs: await Promise.all(jobs.slice(0, 40).map((job) => jobSummary(job, nameOf, replies.get(job.id)))),
    weather: weather && weatherSummary(weather, growing(fields, events, /potato/i)),
  };
}

/**
 * This text travels with the figures, so a changed unit, span or meaning in the summaries must be
 * changed here too: "the last two years", for one, is the 730 days that recordSummary counts back.
 */
const EXPLAINED = [
  'Fields and buildings come from the farm map.',
  'areaAc and areaHa are measured from the outline.',
  'status is what the map shows: grazing (who is in), ready, nearly or resting (days since the stock came out, against how long a field wants to rest at this time of year), stockout (keep stock out until a date), shut (shut up for silage or hay).',
  'sides are the runs between the field’s real corners, with the way each faces and its length, for fencing questions; a fence needs a stake about every 3 m, strainers at each end and corner and about every 150 m, and stock netting comes in 100 m rolls; the app’s Fencing screen works out the full list.',
  'records are the last two years of what was done on each field.',
  'crops are by harvest year (a crop sown from July to December counts as the next year’s); tHa is yield in tonnes a hectare.',
  'slurry is the room left in the stores against what the housed cattle make (a rule of thumb; rain not counted).',
  'The weather is the Met Office forecast for the farm, with the alerts the map shows.',
  'greenness comes from Sentinel-2 passes: NDVI from about 0.2 (bare) to 0.9 (lush grass), with the day of the pass (cloud can make it a fortnight old) and the change since the pass before; a field with none was under cloud or too small to read.',
  'Changes under 8% are noise between passes, not growth.',
  'hazyPassIgnored is a later pass in which the whole farm went dull together (haze), left out.',
].join(' ');

function stockSummary(fields: readonly FieldRecord[], context: BadgeContext, nameOf: NameOf, today: string) {
  return context.groups.map((group) => {
    // Herds without a stay drop out here. If none is left, the group is told as "not on the map"
    // and its date is null.
    const placed = herdsOf(group, context.stays).flatMap(({ stay }) => stay ?? []);
    const next = nextFieldFor(group, fields, context, today);
    // Two placed herds read as "Top and Low", while the date is that of the first one placed.
    return {
      group: group.label,
      kind: group.kind,
      head: group.count,
      where: placed.map(({ fieldId }) => nameOf(fieldId)).join(' and ') || 'not on the map',
      since: placed[0]?.inOn ?? null,
      suggestedNext: next && `${next.field.name} (${next.badge.line})`,
    };
  });
}

/**
 * Groups with no head in the building are left out; the others read like "Cows 40".
 */
const buildingSummary = (building: FieldRecord, context: BadgeContext) => ({
  name: building.name,
  what: buildingTypeOf(building.buildingType).label,
  holds: capacityText(building) || null,
  fullPct: building.fillPct,
  housedNow: housedIn(building, context).flatMap(({ group, head }) => (head ? `${group.label} ${head}` : [])),
  hazards: hazardsOf(building),
});

function slurrySummary(places: readonly FieldRecord[], context: BadgeContext) {
  // Without a store the whole section is null, which keeps "no store" apart from "a full store",
  // told as 0 free.
  const { stores, capacity, free, perMonth, months } = slurryRoom(places, context);
  if (!stores) return null;
  // Volumes are whole cubic metres and the months keep one decimal, so 4.26 is told as 4.3. The
  // months needed are a fixed figure set beside them; no comparison is made here.
  return {
    stores,
    capacityM3: Math.round(capacity),
    freeM3: Math.round(free),
    housedCattleMakeM3AMonth: Math.round(perMonth),
    monthsOfRoom: rounded(months, 1),
    nvzNeedsMonths: 5,
  };
}
