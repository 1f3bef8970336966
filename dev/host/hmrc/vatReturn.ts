import { groupBy } from '@/lib/base/groupBy';
import { sumOf } from '@/lib/base/money';
import type { VatDraft, VatLine } from '@/lib/books/vat/returns';
import { receiptOfBill, receiptsForBills } from '@/lib/money/totals/billsPaid';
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

/** What earlier returns told, and the day from which they and this one follow on each other. */
export type EarlierReturns = Pick<VatDraft, 'sales' | 'purchases'> & { since: string };

/**
 * A VAT-registered farm's return of a period, both days included: all that the books have from `since` to its end, less
 * what earlier returns told. So VAT counts once, and what came in late or was put right comes with the next return.
 */
export function vatReturn(
  books: VatBooks,
  start: string,
  end: string,
  { since, ...told }: EarlierReturns = { sales: [], purchases: [], since: start },
): Omit<VatDraft, 'ready'> {
  const isCash = books.accounting === 'cash';
  const toldAs = new Map([...told.sales, ...told.purchases].map((line) => [keyOf(line), line]));
  // What was told keeps its day there, though the farm may go by another one now.
  const dayOf = (paper: Paper) => toldAs.get(keyOf(paper))?.date ?? (isCash ? paper.paidOn : paper.day) ?? '';
  const counts = (paper: Paper, from = since) => from <= dayOf(paper) && dayOf(paper) <= end;
  const lacksDay = (paper: Paper) => !dayOf(paper) && paper.paidOn === '' && paper.day <= end;

  // A receipt for a bill is none: the VAT is claimed with the bill, by whose name as it was told it is known.
  const named = books.bills.map((bill) => ({ ...bill, payee: toldAs.get(`bill ${bill.id}`)?.who ?? bill.payee }));
  const forBills = receiptsForBills(books.receipts, named);
  const receiptOf = receiptOfBill(forBills);
  const unread = named.filter(({ confirmed }) => confirmed === 0);
  const bills = named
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
  const sales = lessTold(sold.filter(isSoldNow).map(lineOf), told.sales);
  const purchases = lessTold([...bought.filter((paper) => counts(paper)), ...kept].map(lineOf), told.purchases);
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
      marketDeductions: sumOf(purchases.filter(({ kind }) => kind === 'money').map(({ net }) => net)),
    },
    sales,
    purchases,
  };
}

/**
 * What the books have of each paper beyond what was told of it: below zero where that was more. Of one that another took
 * the place of, as a receipt's bill, neither is left.
 */
function lessTold(lines: readonly VatLine[], told: readonly VatLine[]) {
  const back = told.map((line) => ({ ...line, net: -line.net, vat: -line.vat }));
  const papers = [...groupBy([...lines, ...back], keyOf).values()].map((same) => ({
    ...same[0]!,
    net: sumOf(same.map(({ net }) => net)),
    vat: sumOf(same.map(({ vat }) => vat)),
  }));
  const there = new Set(lines.map(keyOf));
  const left = papers.filter(({ net, vat }) => net || vat).sort(byDay);
  const gone = groupBy(
    left.filter((line) => !there.has(keyOf(line))),
    ({ net, vat }) => `${-net} ${-vat}`,
  );
  const more = left.filter((line) => there.has(keyOf(line)) && !gone.get(`${line.net} ${line.vat}`)?.pop());
  return [...more, ...[...gone.values()].flat()].sort(byDay);
}

const keyOf = ({ kind, id }: Pick<VatLine, 'kind' | 'id'>) => `${kind} ${id}`;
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
