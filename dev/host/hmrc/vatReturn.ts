import { sumOf } from '@/lib/base/money';
import type { VatDraft, VatLine } from '@/lib/books/vat/returns';
import { receiptOfBill, receiptsForBills } from '@/lib/money/totals/billsPaid';
import { withoutTold, type ToldPaper } from './toldPapers';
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

/** What the farm's other returns leave to this one: none of what they told, and all that they lack from `since` on. */
export type OtherReturns = { told: readonly ToldPaper[]; since: string };

/** A VAT-registered farm's return of a period, both days included, from all of its papers. */
export function vatReturn(
  books: VatBooks,
  start: string,
  end: string,
  { told, since }: OtherReturns = { told: [], since: start },
): Omit<VatDraft, 'ready'> {
  const isCash = books.accounting === 'cash';
  const dayOf = ({ day, paidOn }: Paper) => (isCash ? paidOn : day) ?? '';
  const counts = (paper: Paper, from = since) => from <= dayOf(paper) && dayOf(paper) <= end;
  const lacksDay = ({ day, paidOn }: Paper) => isCash && paidOn === '' && day <= end;
  const untold = withoutTold(books, told);
  const isNew = (paper: Paper) => !untold.isAgain({ ...paper, date: dayOf(paper) });

  // A receipt for a bill is none: the VAT is claimed with the bill, or was with the receipt before the bill came.
  const { toldBills, toldReceipts } = untold;
  const forBills = receiptsForBills([...untold.receipts, ...toldReceipts], [...untold.bills, ...toldBills]);
  const receiptOf = receiptOfBill(forBills);
  const claimed = new Set(toldReceipts.map((receipt) => forBills.get(receipt)));
  const bills = untold.bills
    .filter((bill) => bill.confirmed !== 0 && !claimed.has(bill))
    .flatMap((bill) => billPaper(bill, receiptOf.get(bill)));
  const receipts = untold.receipts.filter((receipt) => !forBills.has(receipt)).flatMap(receiptPaper);
  const bought = [...bills, ...receipts].filter((paper) => isPurchase(paper) && isNew(paper));
  const sold = [...untold.invoices.flatMap(invoicePaper), ...untold.moneyIn.flatMap(moneyPaper)].filter(isNew);

  const isSoldNow = (paper: Paper) => counts(paper) && isSale(paper) && isNew(paper);
  const kept = untold.moneyIn.filter((money) => moneyPaper(money).some(isSoldNow)).flatMap(deductionPaper);
  const lineOf = (paper: Paper): VatLine => {
    const { kind, id, who, total } = paper;
    const vat = paper.vat ?? 0;
    return { kind, id, date: dayOf(paper), who, net: sumOf([total, -vat]), vat };
  };
  const sales = sold.filter(isSoldNow).map(lineOf);
  const purchases = [...bought.filter((paper) => counts(paper)), ...kept].map(lineOf);
  const unread = untold.bills.filter(({ confirmed }) => confirmed === 0);
  return {
    ...boxesOf(sales, purchases),
    accounting: isCash ? 'cash' : 'standard',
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
