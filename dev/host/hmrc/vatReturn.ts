import { sumOf } from '@/lib/base/money';
import type { VatDraft, VatLine } from '@/lib/books/vat/returns';
import { receiptOfBill, receiptsForBills } from '@/lib/money/totals/billsPaid';
import { countedOn, lessTold, type ToldReturn } from './toldReturns';
import {
  billPaper,
  deductionPaper,
  invoicePaper,
  moneyPaper,
  receiptPaper,
  type Paper,
  type VatBooks,
} from './vatPapers';

/** Money that pays for nothing that was sold, as long as there is no VAT in it. */
const NO_SALE = ['delinked', 'schemes', 'compensation'];
/** Costs that no VAT return has, likewise. */
const NO_PURCHASE = ['wages'];

const isSale = ({ vat, category }: Paper) => !!vat || !NO_SALE.includes(category ?? '');
const isPurchase = ({ vat, category }: Paper) => !!vat || !NO_PURCHASE.includes(category ?? '');

/**
 * A VAT-registered farm's return of a period, both days included: all VAT that the books have from the first return sent
 * from here to its end, less what the `returns` before it told, the first one first. So VAT counts once, and what came in
 * late or was put right comes with the next return.
 */
export function vatReturn(
  books: VatBooks,
  start: string,
  end: string,
  returns: readonly ToldReturn[] = [],
): Omit<VatDraft, 'ready'> {
  const since = returns[0]?.start ?? start;
  const dayOf = countedOn(books, since, end, returns);
  const isRegistered = ({ day }: Paper) => books.registered.some(({ from, to }) => from <= day && day <= to);
  const counts = (paper: Paper, from = since) => isRegistered(paper) && from <= dayOf(paper) && dayOf(paper) <= end;
  const lacksDay = (paper: Paper) => isRegistered(paper) && !dayOf(paper) && paper.paidOn === '' && paper.day <= end;

  // A receipt for a bill is none: the VAT is claimed with the bill.
  const forBills = receiptsForBills(books.receipts, books.bills);
  const receiptOf = receiptOfBill(forBills);
  const unread = books.bills.filter(({ confirmed }) => confirmed === 0);
  const bills = books.bills
    .filter(({ confirmed }) => confirmed !== 0)
    .flatMap((bill) => billPaper(bill, receiptOf.get(bill)));
  const receipts = books.receipts.filter((receipt) => !forBills.has(receipt)).flatMap(receiptPaper);
  const bought = [...bills, ...receipts].filter(isPurchase);
  const sold = [...books.invoices.flatMap(invoicePaper), ...books.moneyIn.flatMap(moneyPaper)];

  const isSoldNow = (paper: Paper) => counts(paper) && isSale(paper);
  const kept = books.moneyIn.filter((money) => moneyPaper(money).some(isSoldNow)).flatMap(deductionPaper);
  const lineOf = (paper: Paper): VatLine => {
    const { kind, id, who, total } = paper;
    const vat = paper.vat ?? 0;
    return { kind, id, date: dayOf(paper), who, net: sumOf([total, -vat]), vat };
  };
  const sales = lessTold(
    sold.filter(isSoldNow).map(lineOf),
    returns.flatMap((told) => told.sales),
  );
  const purchases = lessTold(
    [...bought.filter((paper) => counts(paper)), ...kept].map(lineOf),
    returns.flatMap((told) => told.purchases),
  );
  return {
    ...boxesOf(sales, purchases),
    accounting: books.accounting === 'cash' ? 'cash' : 'standard',
    holes: {
      vatUnknown: bought.filter((paper) => counts(paper) && paper.vat === null).map(gapOf),
      billsToConfirm: unread
        .flatMap((bill) => billPaper(bill))
        .filter((bill) => counts(bill) || lacksDay(bill))
        .map(gapOf),
      paidNoDate: [...bought, ...sold].filter(lacksDay).map(gapOf),
    },
    notes: {
      // Of this period alone: nobody was told of the others, which would be named in each return from then on.
      outsideScope: sumOf(sold.filter((paper) => counts(paper, start) && !isSale(paper)).map(({ total }) => total)),
      marketDeductions: sumOf(purchases.filter(({ kind }) => kind === 'money').map(({ net }) => net)),
    },
    sales,
    purchases,
  };
}

const gapOf = ({ kind, id, who, total }: Paper) => ({ kind, id, who, total });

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
