import { isNumber } from '@/lib/base/json';
import { sumOf } from '@/lib/base/money';
import { select } from '@/lib/store/db';
import { bookDay } from '@/lib/store/money/bookDay';
import { dayOf, type MilkStatement } from '@/lib/store/money/milk';
import type { Row } from '@/lib/store/schema';

type Money = Pick<Row<'money_in'>, 'id' | 'receivedOn' | 'createdAt' | 'gross' | 'vat' | 'deductions' | 'enterprise'>;

/** The money that the books have of milk statements. */
export const statementMoney = () =>
  select<Money>(
    undefined,
    `SELECT id, receivedOn, createdAt, gross, vat, deductions, enterprise FROM money_in
     WHERE id IN (SELECT moneyInId FROM milk)`,
  );

/**
 * The books count a statement's money on the day it was paid, the costings count it with its milk, weeks before. So of what
 * the books of a period have, this is to be added (what was paid later) or, below 0, taken off (what was paid for the milk
 * of another period): else a cheque would count in two periods' costings.
 */
export function paidApart(
  statements: readonly MilkStatement[],
  money: readonly Money[],
  isIn: (day: string) => boolean,
  isRegistered: boolean,
) {
  const moneyById = new Map(money.map((row) => [row.id, row]));
  const booked = statements.flatMap((statement) => {
    const paid = moneyById.get(statement.moneyInId ?? '');
    if (!paid) return [];
    const [isMilked, isPaid] = [isIn(dayOf(statement)), isIn(bookDay(paid.receivedOn, paid))];
    return isMilked || isPaid ? [{ ...paid, isMilked, side: Number(isMilked) - Number(isPaid) }] : [];
  });
  /** Of one enterprise's, or of the whole farm's. */
  const of = (enterprise?: string) =>
    booked.filter((row) => enterprise === undefined || isNamed(row.enterprise, enterprise));
  return {
    income: sumOf(
      booked.map(({ side, gross, vat }) => side * ((gross ?? 0) - (isRegistered && isNumber(vat) ? vat : 0))),
    ),
    deductions: (enterprise?: string) => sumOf(of(enterprise).map(({ side, deductions }) => side * (deductions ?? 0))),
    /** What the costs then have of the deductions from the period's own statements. */
    levies: (enterprise?: string) =>
      sumOf(of(enterprise).map(({ isMilked, deductions }) => (isMilked ? (deductions ?? 0) : 0))),
  };
}

const isNamed = (booked: string | null, enterprise: string) =>
  (booked ?? '').trim().toLowerCase() === enterprise.toLowerCase();
