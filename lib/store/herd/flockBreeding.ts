import { addDays, isDay } from '@/lib/base/days';
import { groupBy } from '@/lib/base/groupBy';
import { readJson } from '@/lib/base/json';
import { select } from '@/lib/store/db';
import type { BreedingEvent } from './breeding';
import { GESTATION, percent } from './cowStatus';

/** How long the rams stay in where nobody wrote down that they came out. */
const TUPPING_DAYS = 34;

/** A flock scan's counts, with the lambs expected, and how many that is to a hundred ewes. */
export type FlockScanSummary = {
  empty: number;
  singles: number;
  twins: number;
  triplets: number;
  on: string;
  lambs: number;
  percent: number | null;
};

export type FlockBreedingSummary = {
  group: string;
  ramsIn: string | null;
  ramsOut: string | null;
  sire: string | null;
  scan: FlockScanSummary | null;
  lambingFrom: string | null;
  lambingTo: string | null;
  /** How many ewes were put to the rams, and of which group. */
  head: number | null;
  from: string | null;
};

type FlockEvent = Pick<BreedingEvent, 'kind' | 'groupKey' | 'happenedOn' | 'sire' | 'counts'>;

/** The tupping, scan and lambing of every sheep group with records, in the order in which the groups first occur. */
export async function flockBreeding(): Promise<FlockBreedingSummary[]> {
  const events = await select<FlockEvent>(
    undefined,
    `SELECT kind, groupKey, happenedOn, sire, counts FROM breeding WHERE species = 'sheep' AND groupKey <> ''
     ORDER BY happenedOn, createdAt`,
  );
  const dated = events.filter(({ happenedOn }) => isDay(happenedOn));
  return [...groupBy(dated, ({ groupKey }) => groupKey ?? '')].map(([group, its]) => summary(group, its));
}

/** One group's latest cycle from its records, oldest first. A cycle begins when the rams go in. */
export function summary(group: string, events: readonly FlockEvent[]): FlockBreedingSummary {
  const tupping = events.findLast(({ kind }) => kind === 'tup_in');
  const cycle = events.filter(({ happenedOn }) => !tupping || happenedOn >= tupping.happenedOn);
  const ramsIn = tupping?.happenedOn ?? null;
  const ramsOut = cycle.findLast(({ kind }) => kind === 'tup_out')?.happenedOn ?? null;
  const lastIn = ramsOut ?? (ramsIn && addDays(ramsIn, TUPPING_DAYS));
  const { head, from } = countsOf(tupping) ?? {};
  return {
    group,
    ramsIn,
    ramsOut,
    sire: tupping?.sire ?? null,
    scan: scanOf(cycle.findLast(({ kind, counts }) => kind === 'flock_scan' && counts)),
    lambingFrom: ramsIn && addDays(ramsIn, GESTATION.sheep),
    lambingTo: lastIn && addDays(lastIn, GESTATION.sheep),
    head: typeof head === 'number' ? head : null,
    from: typeof from === 'string' ? from : null,
  };
}

function scanOf(event?: FlockEvent): FlockScanSummary | null {
  const counts = countsOf(event);
  if (!event || !counts) return null;
  const [empty = 0, singles = 0, twins = 0, triplets = 0] = ['empty', 'singles', 'twins', 'triplets'].map(
    (name) => Number(counts[name]) || 0,
  );
  const scanned = { empty, singles, twins, triplets };
  const { ewes, lambs } = scanTotals(scanned);
  return { ...counts, ...scanned, on: event.happenedOn, lambs, percent: percent(lambs, ewes) };
}

type ScanCounts = Record<'empty' | 'singles' | 'twins' | 'triplets', number>;

/** The ewes that were scanned, and the lambs they carry. */
export const scanTotals = ({ empty, singles, twins, triplets }: ScanCounts) => ({
  ewes: empty + singles + twins + triplets,
  lambs: singles + 2 * twins + 3 * triplets,
});

function countsOf(event?: FlockEvent) {
  const counts = readJson(event?.counts ?? null);
  return counts && typeof counts === 'object' ? (counts as Record<string, unknown>) : null;
}
