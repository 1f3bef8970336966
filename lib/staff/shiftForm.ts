import { isDay } from '@/lib/base/days';
import { save, type Db } from '@/lib/store/db';
import { addShift, listShifts } from '@/lib/store/staff/shifts';
import { welcomeBack } from '@/lib/store/staff/workers';
import { fmtWages, lastRates, readDecimal, wageOf } from './figures';

/** Hours that the farmer logs, as typed. */
export type ShiftAnswers = { worker: string; hours: string; rate: string; workedOn: string };

/** The same, where no rate was typed: it is then what the worker got last. */
export type Typed = Omit<ShiftAnswers, 'rate'> & { rate?: string };

export const readLastRates = async () => lastRates(await listShifts());

/** What will be saved unless the farmer types another rate. One who hasn't worked here yet has none. */
export const withRate = (typed: Typed, rates?: ReadonlyMap<string, number | null>): ShiftAnswers => ({
  ...typed,
  rate: typed.rate ?? String(rates?.get(typed.worker.trim()) ?? ''),
});

/** Another name is picked: a box for the rate that was left empty is filled once more. */
export const named = (worker: string, { rate }: Typed) => ({ worker, rate: rate?.trim() ? rate : undefined });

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
    ['Hours', String(shift.hours)],
    ['Rate', shift.rate === null ? 'Not said' : `${fmtWages(shift.rate)} an hour`],
    ['Pay', wage !== null && shift.hours > 0 && fmtWages(wage)],
    ['Day', shift.workedOn],
  ] as const;
}

export const saveShift = (answers: ShiftAnswers, open?: Db) =>
  save(async (db) => {
    const shift = read(answers);
    await addShift(shift, db);
    await welcomeBack(shift.worker, db);
  }, open);
