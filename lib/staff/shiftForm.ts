import { isDay } from '@/lib/base/days';
import { addShift, listShifts, type ShiftRecord } from '@/lib/store/staff/shifts';
import type { Db } from '@/lib/store/db';
import { fmtWages, readDecimal, wageOf } from './figures';

/** Hours that the farmer logs, as typed. */
export type ShiftAnswers = { worker: string; hours: string; rate: string; workedOn: string };

export type RecentWorker = { worker: string; rate: number | null };

const MOST = 8;

/** Those who worked last, each with the rate of their latest day. */
export function recentWorkers(shifts: readonly ShiftRecord[]): RecentWorker[] {
  const found = new Map<string, RecentWorker>();
  for (const { worker, rate } of shifts) {
    if (found.size === MOST) break;
    if (!found.has(worker)) found.set(worker, { worker, rate });
  }
  return [...found.values()];
}

export const readRecentWorkers = async () => recentWorkers(await listShifts());

/**
 * What follows from another name. The rate of a worker's latest day comes with their chip, and goes when the name does: it
 * isn't what the next one gets. A rate that was typed stays.
 */
export function named(worker: string, was: ShiftAnswers, recent: readonly RecentWorker[], isChip = false) {
  const rateOf = (name: string) => String(recent.find((one) => one.worker === name)?.rate ?? '');
  const isTyped = !!was.rate.trim() && was.rate !== rateOf(was.worker);
  return isTyped ? { worker } : { worker, rate: isChip ? rateOf(worker) : '' };
}

const read = ({ worker, hours, rate, workedOn }: ShiftAnswers) => ({
  worker: worker.trim(),
  workedOn,
  hours: readDecimal(hours) ?? 0,
  rate: readDecimal(rate),
});

export const hasHours = (answers: ShiftAnswers) => read(answers).hours > 0;
export const hasDay = ({ workedOn }: ShiftAnswers) => isDay(workedOn);

/** What will be saved, to check. */
export function summaryOf(answers: ShiftAnswers) {
  const shift = read(answers);
  const wage = wageOf(shift);
  return [
    ['Who', shift.worker],
    ['Hours', answers.hours.trim()],
    ['Rate', shift.rate === null ? 'Not said' : `${fmtWages(shift.rate)} an hour`],
    ['Pay', wage !== null && shift.hours > 0 && fmtWages(wage)],
    ['Day', shift.workedOn],
  ] as const;
}

export const saveShift = (answers: ShiftAnswers, open?: Db) => addShift(read(answers), open);
