import { isDay, todayIso } from '@/lib/base/days';
import { fmtCount, fmtDate, fmtMoney } from '@/lib/base/format';
import { matchBills, type BillMatch } from '@/lib/money/jobBills';
import { counted, paidItems, type PaidItem } from '@/lib/money/paidMonth';
import { whichBill } from '@/lib/money/papers/billForm';
import { receiptOfBill, receiptsForBills } from '@/lib/money/totals/billsPaid';
import { looksLike } from '@/lib/store/money/billMatching';
import { isCredit, listBills, type BillRecord } from '@/lib/store/money/bills';
import { listReceipts, type ReceiptRecord } from '@/lib/store/money/receipts';
import { byMonth } from './byMonth';

/** The farm's bills and receipts, as the money lists show them. */
export async function readBillLists() {
  const [bills, receipts] = await Promise.all([listBills(), listReceipts()]);
  const toCheck = bills.filter(({ confirmed }) => confirmed === 0);
  const approved = bills.filter(({ confirmed }) => confirmed !== 0);
  const toPay = approved.filter(({ paid }) => !paid);
  // The lists are worth having without what they say of jobs.
  const matches = await matchBills([...toCheck, ...toPay]).catch(() => new Map<string, BillMatch>());
  const billOf = receiptsForBills(receipts, approved);
  const alikeOf = new Map(toCheck.map((bill) => [bill, approved.find((kept) => looksLike(kept, bill))]));
  const months = byMonth(
    paidItems(approved, receipts, billOf),
    ({ date }) => date,
    (item) => counted(item),
  );
  return {
    toCheck,
    /** The kept bill that one to check looks like. */
    alikeOf,
    toPay,
    /** The receipt of each bill that has one: if it isn't ticked off, it is about to be paid twice. */
    receiptOf: receiptOfBill(billOf),
    months,
    matches,
    today: todayIso(),
    nothing: !bills.length && !receipts.length,
  };
}

/** A due date may be missing, or words as they were typed: neither is ever late. */
export const isOverdue = (bill: Pick<BillRecord, 'dueDate' | 'amount'>, today: string) =>
  isDay(bill.dueDate) && bill.dueDate < today && !isCredit(bill);

const dueOn = ({ dueDate }: BillRecord) => dueDate && `Due ${fmtDate(dueDate)}`;

/** When an e-mailed bill is due, and who sent it. */
export const emailedLine = (bill: BillRecord) =>
  [bill.paid ? 'Already paid' : dueOn(bill), bill.sender && `from ${bill.sender}`].filter(Boolean).join(' · ');

/** When a bill is due, and what it comes to. */
export const dueLine = (bill: BillRecord, today: string) =>
  [
    isOverdue(bill, today) ? `OVERDUE — ${fmtDate(bill.dueDate)}` : dueOn(bill),
    bill.amount !== null && fmtMoney(bill.amount),
  ]
    .filter(Boolean)
    .join(' · ');

/** What is said of a bill to pay whose receipt is in the books. */
export const receiptLine = ({ spentAt }: Pick<ReceiptRecord, 'spentAt'>) =>
  `Its receipt of ${fmtDate(spentAt)} is in. If that paid it, tick it off.`;

/** What is said of an e-mailed bill that may be a copy of a kept one. Where the dates on them differ, those may tell. */
export function alikeLine(kept: BillRecord, { billedOn }: BillRecord) {
  const differ = kept.billedOn && billedOn && kept.billedOn !== billedOn;
  const dates = differ ? `, dated ${fmtDate(kept.billedOn)}. This one is dated ${fmtDate(billedOn)}` : '';
  return `Looks like one you have: ${whichBill(kept)}${dates}. If it's the same, this one is “Not a bill”.`;
}

/** A statement lists bills that came before, and isn't one. */
export const looksLikeStatement = ({ subject, reference }: Pick<BillRecord, 'subject' | 'reference'>) =>
  /statement/i.test(`${subject} ${reference}`);

/** 2 bills · 1 receipt */
export function countLine(items: readonly Pick<PaidItem, 'kind'>[]) {
  const bills = items.filter(({ kind }) => kind === 'bill').length;
  const receipts = items.length - bills;
  return [bills && fmtCount(bills, 'bill'), receipts && fmtCount(receipts, 'receipt')].filter(Boolean).join(' · ');
}

/** What a paid item is, its day and what it was for. */
export const paidLine = ({ kind, date, ref, amount, isForBill }: PaidItem) =>
  [kind === 'bill' ? 'Bill' : 'Receipt', fmtDate(date), kind === 'receipt' && ref, isForBill && fmtMoney(amount!)]
    .filter(Boolean)
    .join(' · ');
