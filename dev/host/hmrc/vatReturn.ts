import { isNumber } from '@/lib/base/json';
import { sumOf } from '@/lib/base/money';
import type { VatDraft, VatLine } from '@/lib/books/vat/returns';
import { paidDay, receiptOfBill, receiptsForBills } from '@/lib/money/totals/billsPaid';
import { bookDay } from '@/lib/store/money/bookDay';
import { invoiceVat } from '@/lib/store/money/invoices';
import type { VatScheme } from '@/lib/store/money/vatAndYearEnd';
import type { Row } from '@/lib/store/schema';

export type VatBooks = {
  scheme: VatScheme;
  /** "cash" counts each paper on the day it was paid. */
  accounting: string;
  bills: Row<'bills'>[];
  receipts: Row<'receipts'>[];
  invoices: Row<'invoices'>[];
  moneyIn: Row<'money_in'>[];
};

/** A sale or purchase, on the day of its own paper and on the one that it was paid: null while it isn't, '' if nobody said. */
type Paper = Pick<VatLine, 'kind' | 'id' | 'who'> & {
  total: number;
  vat: number | null;
  category: string | null;
  day: string;
  paidOn: string | null;
};

/** Money that pays for nothing that was sold. */
const NO_SALE = ['delinked', 'schemes', 'compensation'];
/** Costs that no VAT return has. */
const NO_PURCHASE = ['wages'];

/** The return of a period, both days included, from all of the farm's papers. */
export function vatReturn(books: VatBooks, start: string, end: string): Omit<VatDraft, 'ready'> {
  const isCash = books.accounting === 'cash';
  const isRegistered = books.scheme === 'registered';
  const isIn = (day: string | null) => !!day && start <= day && day <= end;
  const counts = ({ day, paidOn }: Paper) => isIn(isCash ? paidOn : day);
  const lacksDay = ({ day, paidOn }: Paper) => isCash && paidOn === '' && day <= end;

  const isPurchase = ({ category }: Paper) => !NO_PURCHASE.includes(category ?? '');
  const forBills = receiptsForBills(books.receipts, books.bills);
  const receiptOf = receiptOfBill(forBills);
  const bills = books.bills
    .filter(({ confirmed }) => confirmed !== 0)
    .flatMap((bill) => billPaper(bill, receiptOf.get(bill)))
    .filter(isPurchase);
  // A receipt for a bill is none: the VAT is claimed with the bill, of whatever period.
  const receipts = books.receipts.filter((receipt) => !forBills.has(receipt)).flatMap(receiptPaper);
  const sold = [...books.invoices.flatMap(invoicePaper), ...books.moneyIn.flatMap(moneyPaper)];
  const bought = [...bills, ...receipts.filter(isPurchase)];
  const isSale = ({ category }: Paper) => !NO_SALE.includes(category ?? '');
  const lineOf = ({ kind, id, who, total, vat, ...paper }: Paper): VatLine => {
    const inIt = isRegistered ? (vat ?? 0) : 0; // the flat rate addition isn't VAT, and nobody on it claims any back
    return { kind, id, date: isCash ? paper.paidOn! : paper.day, who, net: sumOf([total, -inIt]), vat: inIt };
  };

  const sales = sold.filter((paper) => counts(paper) && isSale(paper)).map(lineOf);
  const kept = books.moneyIn.flatMap(deductionPaper).filter((paper) => counts(paper) && isSale(paper));
  const purchases = [...bought, ...kept].filter(counts).map(lineOf);
  const unread = books.bills.filter(({ confirmed }) => confirmed === 0);
  return {
    ...boxesOf(sales, purchases),
    accounting: isCash ? 'cash' : 'standard',
    holes: {
      vatUnknown: isRegistered ? bought.filter((paper) => counts(paper) && paper.vat === null).map(gapOf) : [],
      billsToConfirm: unread
        .flatMap((bill) => billPaper(bill))
        .filter((bill) => counts(bill) || lacksDay(bill))
        .map(gapOf),
      paidNoDate: [...bills, ...sold].filter(lacksDay).map(gapOf),
    },
    notes: {
      outsideScope: sumOf(sold.filter((paper) => counts(paper) && !isSale(paper)).map(({ total }) => total)),
      marketDeductions: sumOf(kept.map(({ total }) => total)),
    },
    sales: sales.sort(byDay),
    purchases: purchases.sort(byDay),
  };
}

const gapOf = ({ kind, id, who, total }: Paper) => ({ kind, id, who, total });
const byDay = (a: VatLine, b: VatLine) => (a.date < b.date ? -1 : a.date > b.date ? 1 : 0);

/** HMRC takes the VAT to the penny and the rest in whole pounds. Box 5 has no sign: `owed` says whose it is. */
function boxesOf(sales: readonly VatLine[], purchases: readonly VatLine[]): Pick<VatDraft, 'boxes' | 'owed'> {
  const vatDueSales = sumOf(sales.map(({ vat }) => vat));
  const vatReclaimedCurrPeriod = sumOf(purchases.map(({ vat }) => vat));
  const owed = sumOf([vatDueSales, -vatReclaimedCurrPeriod]);
  const boxes = {
    vatDueSales,
    vatDueAcquisitions: 0,
    totalVatDue: vatDueSales,
    vatReclaimedCurrPeriod,
    netVatDue: Math.abs(owed),
    totalValueSalesExVAT: Math.trunc(sumOf(sales.map(({ net }) => net))),
    totalValuePurchasesExVAT: Math.trunc(sumOf(purchases.map(({ net }) => net))),
    totalValueGoodsSuppliedExVAT: 0,
    totalAcquisitionsExVAT: 0,
  };
  return { boxes, owed };
}

function billPaper(bill: Row<'bills'>, receipt?: Row<'receipts'>): Paper[] {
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

function invoicePaper(invoice: Row<'invoices'>): Paper[] {
  const { id, customerName, recipient, total, category } = invoice;
  const days = { day: bookDay(invoice.sentAt, invoice), paidOn: paidDay(invoice) };
  const who = customerName || recipient;
  return isNumber(total) ? [{ kind: 'invoice', id, who, total, vat: invoiceVat(invoice), category, ...days }] : [];
}

function moneyPaper(money: Row<'money_in'>): Paper[] {
  const { id, payer, gross: total, vat, category } = money;
  const day = bookDay(money.receivedOn, money);
  return isNumber(total) ? [{ kind: 'money', id, who: payer ?? '', total, vat, category, day, paidOn: day }] : [];
}

/** What the buyer kept back, as a market its commission. */
const deductionPaper = (money: Row<'money_in'>) => moneyPaper({ ...money, gross: money.deductions || null, vat: 0 });

function receiptPaper(receipt: Row<'receipts'>): Paper[] {
  const { id, supplier: who, total, vat, category } = receipt;
  const day = bookDay(receipt.spentAt, receipt);
  return isNumber(total) ? [{ kind: 'receipt', id, who, total, vat, category, day, paidOn: day }] : [];
}
