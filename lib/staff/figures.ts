import { fmtMoney } from '@/lib/base/format';
import { isNumber } from '@/lib/base/json';
import { wholePence } from '@/lib/base/money';
import type { ShiftRecord } from '@/lib/store/staff/shifts';

/**
 * Hours and wages keep all their decimals until they are shown, and a half then goes up. The books round the wage of each
 * day, so that a month may come to some pence more or less there.
 */

/** What was earned; null where no rate was said. */
export const wageOf = ({ hours, rate }: Pick<ShiftRecord, 'hours' | 'rate'>) => (isNumber(rate) ? hours * rate : null);

/** What each worker got last, of shifts with the latest first: those without a rate tell nothing. Who worked last is first. */
export function lastRates(shifts: readonly ShiftRecord[]) {
  const rates = new Map<string, number | null>();
  for (const { worker, rate } of shifts) if (!isNumber(rates.get(worker))) rates.set(worker, rate);
  return rates;
}

/** Adds up as on paper, in whole numbers: what a computer leaves in the last decimals would grow to a penny in ten years. */
export const addUp = (amounts: readonly (number | null)[]) =>
  amounts.reduce<number>((sum, amount) => sum + (isNumber(amount) ? Math.round(amount * FINE) : 0), 0) / FINE;
const FINE = 1e8;

/** 7.25 hours show as 7.3. */
export const fmtHours = (hours: number) => (Math.round(hours * 10 + 1e-6) / 10).toFixed(1);

export const fmtWages = (pounds: number) => fmtMoney(wholePence(pounds));

/** The number that a typed text begins with; null where there is none. A comma is a decimal point: nobody works 7,125 hours. */
export function readDecimal(typed: string) {
  const number = parseFloat(typed.replace(/^\s*£/, '').replace(',', '.'));
  return Number.isFinite(number) ? number : null;
}
