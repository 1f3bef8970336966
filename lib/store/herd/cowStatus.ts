import { addDays, daysBetween, isDay, todayIso } from '@/lib/base/days';
import type { AnimalRecord } from './animals';
import type { BreedingEvent } from './breeding';

/** Where each cow stands between one calving and the next, and what that asks of the farmer. */

/** Days from service to birth. */
export const GESTATION = { cattle: 283, sheep: 147 } as const;
export const DRY_PERIOD_DAYS = 60;
export const SCAN_AFTER_DAYS = 35;
/** A heat seen this many days after a service means that it didn't hold. */
const RETURN_DAYS = 18;

export type CowState = 'open' | 'served' | 'in_calf' | 'empty';

export type CowStatus = {
  animal: AnimalRecord;
  lastCalved: string | null;
  state: CowState;
  servedOn: string | null;
  sire: string | null;
  method: BreedingEvent['method'];
  scannedOn: string | null;
  lastHeat: string | null;
  /** The day she is expected to calve; `dueSure` once a scan has confirmed it. */
  due: string | null;
  dueSure: boolean;
  driedOffOn: string | null;
};

/** A cow's status from her records, oldest first. Those up to her last calving no longer count. */
export function cowStatus(
  animal: AnimalRecord,
  events: readonly BreedingEvent[],
  lastCalved?: string | null,
): CowStatus {
  const status: CowStatus = {
    animal,
    lastCalved: lastCalved || null,
    state: 'open',
    servedOn: null,
    sire: null,
    method: null,
    scannedOn: null,
    lastHeat: null,
    due: null,
    dueSure: false,
    driedOffOn: null,
  };
  for (const event of events) {
    const day = event.happenedOn;
    if (isDay(day) && !(lastCalved && day <= lastCalved)) Object.assign(status, after(status, event, day));
  }
  return status;
}

/** What one record changes. */
function after(status: CowStatus, event: BreedingEvent, day: string): Partial<CowStatus> {
  switch (event.kind) {
    case 'served': {
      const due = addDays(day, GESTATION.cattle);
      return { state: 'served', servedOn: day, sire: event.sire, method: event.method, due, dueSure: false };
    }
    case 'scan': {
      if (event.result === 'empty') {
        return { scannedOn: day, state: 'empty', due: null, dueSure: false, servedOn: null };
      }
      const weeks = event.weeks ?? 0;
      const due = weeks > 0 ? addDays(day, Math.round(GESTATION.cattle - weeks * 7)) : status.due;
      return { scannedOn: day, state: 'in_calf', due, dueSure: due !== null };
    }
    case 'heat': {
      const returned = status.state === 'served' && status.servedOn && daysBetween(status.servedOn, day) >= RETURN_DAYS;
      return returned ? { lastHeat: day, state: 'open', due: null } : { lastHeat: day };
    }
    case 'dry_off':
      return { driedOffOn: day };
    default:
      return {};
  }
}

export type BreedingWorkLists = Record<'due' | 'dryOff' | 'toScan' | 'empty' | 'noServe' | 'heats', CowStatus[]>;

/** The cows that need something done, list by list. */
export function breedingLists(cows: readonly CowStatus[], dairy: boolean, today = todayIso()): BreedingWorkLists {
  const ago = (day: string | null) => (day ? daysBetween(day, today) : NaN); // a comparison with NaN never holds
  const within = (days: number, least: number, most: number) => days >= least && days <= most;
  const by = (key: 'due' | 'servedOn' | 'lastCalved' | 'lastHeat') => (one: CowStatus, other: CowStatus) =>
    daysBetween(other[key] ?? today, one[key] ?? today);
  const pregnant = cows.filter(({ state, due }) => (state === 'served' || state === 'in_calf') && due);
  const open = cows.filter(({ state }) => state === 'open');
  return {
    due: pregnant.filter(({ due }) => within(ago(due), -60, 30)).sort(by('due')),
    dryOff: dairy
      ? pregnant
          .filter(({ due, driedOffOn }) => !driedOffOn && within(ago(due), -DRY_PERIOD_DAYS - 7, 30))
          .sort(by('due'))
      : [],
    toScan: cows
      .filter(({ state, servedOn }) => state === 'served' && within(ago(servedOn), SCAN_AFTER_DAYS, 150))
      .sort(by('servedOn')),
    empty: cows.filter(
      ({ state, lastHeat, lastCalved }) => state === 'empty' || (state === 'open' && lastHeat && lastCalved),
    ),
    noServe: open
      .filter(({ lastCalved, lastHeat, servedOn }) => !lastHeat && !servedOn && ago(lastCalved) >= 42)
      .sort(by('lastCalved')),
    heats: open.filter(({ lastHeat }) => ago(lastHeat) <= 21).sort((one, other) => by('lastHeat')(other, one)),
  };
}

export type BreedingFigures = {
  inCalf: number;
  empty: number;
  awaitingScan: number;
  notServed: number;
  calved12m: number;
  /** Whole percentages; null where there is nothing to divide by. */
  inCalfRate: number | null;
  hundredDay: number | null;
};

export const percent = (part: number, whole: number) => (whole ? Math.round((part * 100) / whole) : null);

/** The herd's fertility. */
export function breedingPerformance(cows: readonly CowStatus[], today = todayIso()): BreedingFigures {
  const inState = (wanted: CowState) => cows.filter(({ state }) => state === wanted).length;
  const inCalf = inState('in_calf');
  const empty = inState('empty');
  const calved = cows.flatMap(({ lastCalved, state, servedOn }) => {
    const ago = lastCalved ? daysBetween(lastCalved, today) : Infinity;
    if (!lastCalved || ago > 365) return [];
    const holds = state === 'in_calf' || state === 'served';
    return [{ ago, servedInTime: holds && servedOn !== null && daysBetween(lastCalved, servedOn) <= 100 }];
  });
  const eligible = calved.filter(({ ago }) => ago >= 100);
  return {
    inCalf,
    empty,
    awaitingScan: inState('served'),
    notServed: cows.filter(({ lastCalved, state, servedOn }) => lastCalved && state === 'open' && !servedOn).length,
    calved12m: calved.length,
    inCalfRate: percent(inCalf, inCalf + empty),
    hundredDay: percent(eligible.filter(({ servedInTime }) => servedInTime).length, eligible.length),
  };
}
