import { groupBy } from '@/lib/base/groupBy';
import { sumOf } from '@/lib/base/money';
import type { VatDraft, VatLine } from '@/lib/books/vat/returns';
import { receiptOfBill, receiptsForBills, sameFirm } from '@/lib/money/totals/billsPaid';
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

/** What a return told, and whether it counted papers on the day they were paid ("cash") or on their own. */
export type ToldReturn = Pick<VatDraft, 'accounting' | 'sales' | 'purchases'>;

/** The returns before one, the first one first, and the day from which they and it follow on each other. */
export type EarlierReturns = { since: string; returns: readonly ToldReturn[] };

/**
 * A VAT-registered farm's return of a period, both days included: all VAT that the books have from `since` to its end, less
 * what earlier returns told. So VAT counts once, and what came in late or was put right comes with the next return.
 */
export function vatReturn(
  books: VatBooks,
  start: string,
  end: string,
  { since, returns }: EarlierReturns = { since: start, returns: [] },
): Omit<VatDraft, 'ready'> {
  const isCash = books.accounting === 'cash';
  // A farm that has left VAT sends no later return for what wasn't paid by then: that counts on its last day.
  const isLast = !books.registered.some(({ to }) => end < to);
  const paidDay = ({ day, paidOn }: Paper) => (isLast && day <= end && !(paidOn && paidOn <= end) ? end : paidOn);
  // After a change of accounting, what was told on its own day stays told, paid or not …
  const onOwnDay = new Set(returns.filter((told) => told.accounting !== 'cash').flatMap(keysOf));
  const dayOf = (paper: Paper) => (isCash && !onOwnDay.has(keyOf(paper)) ? paidDay(paper) : paper.day) ?? '';
  // … and what returns from elsewhere held goes by the accounting of the first one from here.
  const wasCash = (returns[0] ?? books).accounting === 'cash';
  const isFromBefore = ({ day, paidOn }: Paper) => day < since && !(wasCash && since <= (paidOn ?? ''));
  const isRegistered = ({ day }: Paper) => books.registered.some(({ from, to }) => from <= day && day <= to);
  const counts = (paper: Paper) => isRegistered(paper) && !isFromBefore(paper) && !!dayOf(paper) && dayOf(paper) <= end;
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
    [...bought.filter(counts), ...kept].map(lineOf),
    returns.flatMap((told) => told.purchases),
  );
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
      outsideScope: sumOf(
        sold.filter((paper) => counts(paper) && start <= dayOf(paper) && !isSale(paper)).map(({ total }) => total),
      ),
      marketDeductions: sumOf(purchases.filter(({ kind }) => kind === 'money').map(({ net }) => net)),
    },
    sales,
    purchases,
  };
}

/**
 * What the books have of each paper beyond what was told of it, which is below zero where that was more. It stands on the day
 * on which the paper was told first. Of one that another took the place of, as a receipt's bill, neither is left.
 */
function lessTold(lines: readonly VatLine[], told: readonly VatLine[]) {
  const before = groupBy(told, keyOf);
  const there = new Map(lines.map((line) => [keyOf(line), line]));
  const changed = [...before]
    .map(([key, same]) => {
      const { who, net, vat } = there.get(key) ?? { ...same[0]!, net: 0, vat: 0 };
      const less = (sum: number, of: 'net' | 'vat') => sumOf([sum, ...same.map((line) => -line[of])]);
      return { ...same[0]!, who, net: less(net, 'net'), vat: less(vat, 'vat') };
    })
    .filter(({ net, vat }) => net || vat);
  const isCopy = (gone: VatLine, line: VatLine) =>
    gone.net === -line.net && gone.vat === -line.vat && !there.has(keyOf(gone)) && sameFirm(gone.who, line.who);
  const added = lines.filter((line) => {
    if (before.has(keyOf(line))) return false;
    const i = changed.findIndex((gone) => isCopy(gone, line));
    return i < 0 || !changed.splice(i, 1).length;
  });
  return [...changed, ...added].sort(byDay);
}

const keyOf = ({ kind, id }: Pick<VatLine, 'kind' | 'id'>) => `${kind} ${id}`;
const keysOf = ({ sales, purchases }: ToldReturn) => [...sales, ...purchases].map(keyOf);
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
