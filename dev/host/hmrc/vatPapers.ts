import { toIsoDay } from '@/lib/base/format';
import { isNumber } from '@/lib/base/json';
import type { VatLine } from '@/lib/books/vat/returns';
import { bookDay } from '@/lib/store/money/bookDay';
import { customerOf, invoiceVat } from '@/lib/store/money/invoices';
import type { VatTime } from '@/lib/store/money/vatAndYearEnd';
import type { Row } from '@/lib/store/schema';

export type VatBooks = {
  /** "cash" counts each paper on the day it was paid. */
  accounting: string;
  /** When the farm was VAT registered. Papers of other days have no VAT for HMRC. */
  registered: readonly Pick<VatTime, 'from' | 'to'>[];
  bills: Row<'bills'>[];
  receipts: Row<'receipts'>[];
  invoices: Row<'invoices'>[];
  moneyIn: Row<'money_in'>[];
};

/** A sale or purchase, on the day of its own paper and on the one that it was paid: null while it isn't, '' if nobody said. */
export type Paper = Pick<VatLine, 'kind' | 'id' | 'who'> & {
  total: number;
  vat: number | null;
  category: string | null;
  day: string;
  paidOn: string | null;
};

type PaidWith = Pick<Row<'receipts'>, 'spentAt' | 'createdAt'>;

/**
 * The day on which a bill or invoice was paid: null while it isn't, and '' where nobody said when. A bill that has its
 * receipt was paid on the receipt's day, before and after the farmer ticks it off.
 */
function paidDay({ paid, paidOn }: Pick<Row<'bills'>, 'paid' | 'paidOn'>, receipt?: PaidWith) {
  if (receipt) return bookDay(receipt.spentAt, receipt);
  return paid ? (toIsoDay(paidOn) ?? '') : null;
}

export function billPaper(bill: Row<'bills'>, receipt?: PaidWith): Paper[] {
  const { id, payee, amount: total, vat, category } = bill;
  const paper = {
    kind: 'bill',
    id,
    who: payee,
    vat,
    category,
    day: bookDay(bill.billedOn, bill),
    paidOn: paidDay(bill, receipt),
  };
  return isNumber(total) ? [{ ...paper, total }] : [];
}

export function invoicePaper(invoice: Row<'invoices'>): Paper[] {
  const { id, total, category } = invoice;
  const days = { day: bookDay(invoice.sentAt, invoice), paidOn: paidDay(invoice) };
  const who = customerOf(invoice);
  return isNumber(total) ? [{ kind: 'invoice', id, who, total, vat: invoiceVat(invoice), category, ...days }] : [];
}

export function moneyPaper(money: Row<'money_in'>): Paper[] {
  const { id, payer, gross: total, vat, category } = money;
  const day = bookDay(money.receivedOn, money);
  return isNumber(total) ? [{ kind: 'money', id, who: payer ?? '', total, vat, category, day, paidOn: day }] : [];
}

/** What the buyer kept back, as a market its commission. */
export const deductionPaper = (money: Row<'money_in'>) =>
  moneyPaper({ ...money, gross: money.deductions || null, vat: 0 });

export function receiptPaper(receipt: Row<'receipts'>): Paper[] {
  const { id, supplier: who, total, vat, category } = receipt;
  const day = bookDay(receipt.spentAt, receipt);
  return isNumber(total) ? [{ kind: 'receipt', id, who, total, vat, category, day, paidOn: day }] : [];
}
