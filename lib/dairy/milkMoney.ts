import { isNumber } from '@/lib/base/json';
import { sumOf } from '@/lib/base/money';
import { select } from '@/lib/store/db';
import { bookDay } from '@/lib/store/money/bookDay';
import { dayOf, type MilkStatement } from '@/lib/store/money/milk';
import { schemeOn, type VatTime } from '@/lib/store/money/vatAndYearEnd';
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
  vat: readonly VatTime[],
) {
  const moneyById = new Map(money.map((row) => [row.id, row]));
  const booked = statements.flatMap((statement) => {
    const paid = moneyById.get(statement.moneyInId ?? '');
    if (!paid) return [];
    const day = bookDay(paid.receivedOn, paid);
    const [isMilked, isPaid] = [isIn(dayOf(statement)), isIn(day)];
    const net = (paid.gross ?? 0) - (isNumber(paid.vat) && schemeOn(day, vat) === 'registered' ? paid.vat : 0);
    return isMilked || isPaid ? [{ ...paid, net, isMilked, side: Number(isMilked) - Number(isPaid) }] : [];
  });
  /** Of one enterprise's, or of the whole farm's. */
  const of = (enterprise?: string) =>
    booked.filter((row) => enterprise === undefined || isNamed(row.enterprise, enterprise));
  return {
    income: sumOf(booked.map(({ side, net }) => side * net)),
    deductions: (enterprise?: string) => sumOf(of(enterprise).map(({ side, deductions }) => side * (deductions ?? 0))),
    /** What the costs then have of the deductions from the period's own statements. */
    levies: (enterprise?: string) =>
      sumOf(of(enterprise).map(({ isMilked, deductions }) => (isMilked ? (deductions ?? 0) : 0))),
  };
}

const isNamed = (booked: string | null, enterprise: string) =>
  (booked ?? '').trim().toLowerCase() === enterprise.toLowerCase();
