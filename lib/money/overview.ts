import { todayIso } from '@/lib/base/days';
import { fmtCount, fmtMoney } from '@/lib/base/format';
import { sumOf } from '@/lib/base/money';
import { listBills, type BillRecord } from '@/lib/store/money/bills';
import { listInvoices } from '@/lib/store/money/invoices';
import { listReceipts } from '@/lib/store/money/receipts';
import { getYearEnd } from '@/lib/store/money/vatAndYearEnd';
import { farmBooks } from './books';
import { periods } from './periods';

type Counted = { count: number; sum: number };
const counted = (amounts: readonly (number | null)[]): Counted => ({
  count: amounts.length,
  sum: sumOf(amounts.map((amount) => amount ?? 0)),
});

export type MoneyOverview = {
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
  const [receipts, bills, invoices] = await Promise.all([listReceipts(), listBills(), listInvoices()]);
  const today = todayIso();
  const booked = bills.filter(({ confirmed }) => confirmed !== 0);
  const toPay = booked.filter(({ paid }) => !paid);
  const amount = (bill: BillRecord) => bill.amount;
  return {
    receipts: counted(receipts.map(({ total }) => total)),
    bills: counted(booked.map(amount)),
    toCheck: bills.length - booked.length,
    toPay: counted(toPay.map(amount)),
    overdue: toPay.filter(({ dueDate }) => dueDate < today).length,
    invoices: counted(invoices.map(({ total }) => total)),
    unpaid: counted(invoices.filter(({ paid }) => !paid).map(({ total }) => total)),
  };
}

/** What the current accounting year has made so far, and what that year is called in a sentence. */
export async function currentProfit() {
  const [period] = periods(new Date(), await getYearEnd());
  const { profit } = await farmBooks(period.from, period.to);
  return { profit, period: period.label.replace(/ \(.*\)$/, '').replace(/^This/, 'this') };
}

type Line = { sub: string; value: string; urgent?: boolean; show?: 'check' | 'due' };

/** The row of the invoices, and which of them a press shows. */
export function invoicesLine({ invoices, unpaid }: MoneyOverview): Line {
  return unpaid.count
    ? { sub: `${fmtMoney(unpaid.sum)} owed to you`, value: `${unpaid.count} unpaid`, show: 'due' }
    : { sub: 'Sent, paid, to chase', value: fmtMoney(invoices.sum) };
}

/** The row of the bills, and which of them a press shows. */
export function billsLine({ bills, toCheck, toPay, overdue }: MoneyOverview): Line {
  const sub = toCheck
    ? `${toCheck} came in by email — say if ${toCheck === 1 ? "it's" : "they're"} right`
    : toPay.count
      ? `${fmtMoney(toPay.sum)} outstanding`
      : 'Due, paid and receipts, by month';
  const value = overdue
    ? `${overdue} overdue`
    : toPay.count
      ? `${toPay.count} to pay`
      : toCheck
        ? `${toCheck} to check`
        : fmtMoney(bills.sum);
  return { sub, value, urgent: overdue > 0, show: toCheck ? 'check' : toPay.count ? 'due' : undefined };
}

export const receiptsLine = ({ receipts: { count, sum } }: MoneyOverview) =>
  count
    ? `${fmtCount(count, 'receipt')} filed · ${fmtMoney(sum)} recorded`
    : 'Snap receipts as you get them — the pile stops existing.';
