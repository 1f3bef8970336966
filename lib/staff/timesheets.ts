import { isDay } from '@/lib/base/days';
import { groupBy } from '@/lib/base/groupBy';
import { isUnread, readNumber } from '@/lib/base/readNumber';
import { Told } from '@/lib/device/dialogs';
import { save, type Db } from '@/lib/store/db';
import {
  approveShifts,
  deleteShift,
  getShift,
  listShifts,
  rateShifts,
  shiftsToApprove,
  updateShift,
  type ShiftRecord,
} from '@/lib/store/staff/shifts';
import { archivedWorkers, listArchivedWorkers, welcomeBack } from '@/lib/store/staff/workers';
import { addUp, lastRates, readDecimal } from './figures';
import { byMonth, sumsOf, type Sums } from './months';

/** All that a worker did, in every month. */
export type WorkerTotal = Sums & { worker: string };

/** What one worker put down on a phone of their own, for the farmer to approve. */
export type Waiting = {
  worker: string;
  hours: number;
  shifts: ShiftRecord[];
  /** What they got last, an hour. */
  lastRate: number | null;
};

/** The hours and wages of the farm, as its own screen shows them. */
export async function readTimesheets() {
  const [shifts, toApprove, archived, gone] = await Promise.all([
    listShifts(),
    shiftsToApprove(),
    archivedWorkers(),
    listArchivedWorkers(),
  ]);
  return {
    count: shifts.length,
    months: byMonth(shifts),
    totals: workerTotals(shifts, archived),
    toApprove: toApprove.length,
    waiting: waitingOf(toApprove, lastRates(shifts)),
    gone,
  };
}
export type Timesheets = Awaited<ReturnType<typeof readTimesheets>>;

/** Those who have left are no longer in it, though their hours stay in their months. */
const workerTotals = (shifts: readonly ShiftRecord[], archived: readonly string[]): WorkerTotal[] =>
  [...groupBy(shifts, ({ worker }) => worker)]
    .filter(([worker]) => !archived.includes(worker))
    .map(([worker, theirs]) => ({ worker, ...sumsOf(theirs) }));

const waitingOf = (toApprove: readonly ShiftRecord[], rates: ReadonlyMap<string, number | null>): Waiting[] =>
  [...groupBy(toApprove, ({ worker }) => worker)].map(([worker, shifts]) => ({
    worker,
    shifts,
    hours: addUp(shifts.map(({ hours }) => hours)),
    lastRate: rates.get(worker) ?? null,
  }));

/** A day under edit, as typed, and as it was before. */
type Edit = { was: ShiftRecord; workedOn: string; hours: string; rate: string };

export const editOf = (was: ShiftRecord): Edit => ({
  was,
  workedOn: was.workedOn,
  hours: String(was.hours),
  rate: String(was.rate ?? ''),
});

/** A rate as it was typed, null where the farmer would rather not say; or fails with what is wrong with it. */
function readRate(typed: string) {
  const rate = readNumber(typed);
  if (isUnread(typed) || (rate ?? 0) < 0) throw new Told("That rate didn't read", 'Put it in like 14.50, in pounds.');
  return rate;
}

/**
 * Saves what was changed of a day, or fails with what is wrong with it. The rest may be another phone's by now. The rate can
 * be changed too: a worker whose day was deleted for it, and entered anew, would miss it and put it in again.
 */
export async function saveEdit({ was, workedOn, ...typed }: Edit, open?: Db) {
  const hours = readDecimal(typed.hours) ?? 0;
  if (hours <= 0 || !isDay(workedOn)) throw new Told('Check it', 'Hours as a number, and the date like 2026-09-15.');
  const rate = readRate(typed.rate);
  const change = {
    ...(hours !== was.hours && { hours }),
    ...(workedOn !== was.workedOn && { workedOn }),
    ...(rate !== was.rate && { rate }),
  };
  await updateShift(was.id, change, open);
}

/** Approves hours that a worker put down, at the rates that they came with. Those without one get what was typed, if anything. */
export async function approve(worker: string, ids: string[], typedRate = '', open?: Db) {
  const rate = readRate(typedRate);
  await save(async (db) => {
    if (rate !== null) await rateShifts(ids, rate, db);
    await approveShifts(ids, null, db);
    await welcomeBack(worker, db);
  }, open);
}

/** Bins hours that wait for the farmer. Those that another phone has approved meanwhile are owed, and stay. */
export const binShift = ({ id, worker }: Pick<ShiftRecord, 'id' | 'worker'>, open?: Db) =>
  save(async (db) => {
    if ((await getShift(id, db))?.approved)
      throw new Told('Not binned', `${worker}'s hours were approved on another phone meanwhile, so they stay.`);
    await deleteShift(id, db);
  }, open);
