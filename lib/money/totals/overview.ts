import { fmtCount, fmtMoney } from '@/lib/base/format';
import { wholePence } from '@/lib/base/money';
import { periods } from '@/lib/money/periods';
import { select } from '@/lib/store/db';
import { meta } from '@/lib/store/meta';
import { dueBills } from '@/lib/store/money/bills';
import { getYearEnd } from '@/lib/store/money/vatAndYearEnd';
import { farmBooks } from './books';

type Counted = { count: number; sum: number };

/** Counted by the database: the tab asks at each change of a record, and a farm keeps thousands of papers. */
async function counted(table: 'receipts' | 'bills' | 'invoices', where = 'TRUE'): Promise<Counted> {
  const amount = table === 'bills' ? 'amount' : 'total';
  const sql = `SELECT COUNT(*) AS count, TOTAL(${amount}) AS sum FROM ${table} WHERE ${where}`;
  const [{ count, sum } = { count: 0, sum: 0 }] = await select<Counted>(undefined, sql);
  return { count, sum: wholePence(sum) };
}

type MoneyOverview = {
  receipts: Counted;
  /** All that stand in the books, paid or not. */
  bills: Counted;
  /** Came by e-mail, and wait for the farmer's word. */
  toCheck: number;
  toPay: Counted;
  overdue: number;
  invoices: Counted;
  unpaid: Counted;
};

/** The farm's papers in figures, whatever their day. */
export async function moneyOverview(): Promise<MoneyOverview> {
  const [receipts, bills, { count: toCheck }, toPay, overdue, invoices, unpaid] = await Promise.all([
    counted('receipts'),
    counted('bills', 'confirmed <> 0'),
    counted('bills', 'confirmed = 0'),
    counted('bills', 'confirmed <> 0 AND paid = 0'),
    dueBills(-1),
    counted('invoices'),
    counted('invoices', 'paid = 0'),
  ]);
  return { receipts, bills, toCheck, toPay, overdue: overdue.length, invoices, unpaid };
}

/** What the current accounting year has made so far, and what that year is called in a sentence. */
export async function currentProfit() {
  const [period] = periods(new Date(), await getYearEnd());
  const { profit } = await farmBooks(period.from, period.to);
  return { profit, period: period.label.replace(/ \(.*\)$/, '').replace(/^This/, 'this') };
}

/** Whether one was sent and got no answer; the wizard offers it again. */
export const invoiceMayHaveGone = async () => !!(await meta('invoiceUnderWay'));

type Line = { sub: string; value: string; urgent?: boolean; show?: 'check' | 'due' };

/** The row of the invoices, and which of them a press shows. Half a farm's papers come to nothing that is true. */
export function invoicesLine(money: MoneyOverview | null): Line {
  return money?.unpaid.count
    ? { sub: `${fmtMoney(money.unpaid.sum)} owed to you`, value: `${money.unpaid.count} unpaid`, show: 'due' }
    : { sub: 'Sent, paid, to chase', value: money ? fmtMoney(money.invoices.sum) : '—' };
}

/** The row of the bills, and which of them a press shows. */
export function billsLine(money: MoneyOverview | null): Line {
  if (!money) return { sub: BILLS, value: '—' };
  const { bills, toCheck, toPay, overdue } = money;
  const sub = toCheck
    ? `${toCheck} came in by email — say if ${toCheck === 1 ? "it's" : "they're"} right`
    : toPay.count
      ? `${fmtMoney(toPay.sum)} outstanding`
      : BILLS;
  const value = overdue
    ? `${overdue} overdue`
    : toPay.count
      ? `${toPay.count} to pay`
      : toCheck
        ? `${toCheck} to check`
        : fmtMoney(bills.sum);
  return { sub, value, urgent: overdue > 0, show: toCheck ? 'check' : toPay.count ? 'due' : undefined };
}

const BILLS = 'Due, paid and receipts, by month';

export const receiptsLine = ({ receipts: { count, sum } }: MoneyOverview) =>
  count
    ? `${fmtCount(count, 'receipt')} filed · ${fmtMoney(sum)} recorded`
    : 'Snap receipts as you get them — the pile stops existing.';
