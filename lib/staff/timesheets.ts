import { isDay } from '@/lib/base/days';
import { groupBy } from '@/lib/base/groupBy';
import { Told } from '@/lib/device/dialogs';
import { save, type Db } from '@/lib/store/db';
import {
  approveShifts,
  deleteShift,
  getShift,
  listShifts,
  shiftsToApprove,
  updateShift,
  type ShiftRecord,
} from '@/lib/store/staff/shifts';
import { archivedWorkers, listArchivedWorkers, welcomeBack } from '@/lib/store/staff/workers';
import { addUp, readDecimal } from './figures';
import { byMonth, sumsOf, type Sums } from './months';

/** All that a worker did, in every month. */
export type WorkerTotal = Sums & { worker: string };

/** What one worker put down on a phone of their own, for the farmer to approve. */
export type Waiting = { worker: string; hours: number; shifts: ShiftRecord[] };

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
    waiting: waitingOf(toApprove),
    gone,
  };
}
export type Timesheets = Awaited<ReturnType<typeof readTimesheets>>;

/** Those who have left are no longer in it, though their hours stay in their months. */
const workerTotals = (shifts: readonly ShiftRecord[], archived: readonly string[]): WorkerTotal[] =>
  [...groupBy(shifts, ({ worker }) => worker)]
    .filter(([worker]) => !archived.includes(worker))
    .map(([worker, theirs]) => ({ worker, ...sumsOf(theirs) }));

const waitingOf = (toApprove: readonly ShiftRecord[]): Waiting[] =>
  [...groupBy(toApprove, ({ worker }) => worker)].map(([worker, shifts]) => ({
    worker,
    shifts,
    hours: addUp(shifts.map(({ hours }) => hours)),
  }));

/** A day under edit, as typed. */
export type Edit = { id: string; workedOn: string; hours: string };

export const editOf = ({ id, workedOn, hours }: ShiftRecord): Edit => ({ id, workedOn, hours: String(hours) });

/** Saves a changed day, or fails with what is wrong with it. */
export async function saveEdit({ id, workedOn, hours: typed }: Edit, open?: Db) {
  const hours = readDecimal(typed) ?? 0;
  if (hours <= 0 || !isDay(workedOn)) throw new Told('Check it', 'Hours as a number, and the date like 2026-09-15.');
  await updateShift(id, { hours, workedOn }, open);
}

/** Approves hours that a worker put down, at the rates that they came with. */
export const approve = (worker: string, ids: string[], open?: Db) =>
  save(async (db) => {
    await approveShifts(ids, null, db);
    await welcomeBack(worker, db);
  }, open);

/** Bins hours that wait for the farmer. Those that another phone has approved meanwhile are owed, and stay. */
export const binShift = ({ id, worker }: Pick<ShiftRecord, 'id' | 'worker'>, open?: Db) =>
  save(async (db) => {
    if ((await getShift(id, db))?.approved)
      throw new Told('Not binned', `${worker}'s hours were approved on another phone meanwhile, so they stay.`);
    await deleteShift(id, db);
  }, open);
