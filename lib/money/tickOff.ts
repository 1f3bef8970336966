import { todayIso } from '@/lib/base/days';
import { select, write, type Db } from '@/lib/store/db';
import { nowIso } from '@/lib/store/ids';
import { getBill, isCredit, type BillRecord } from '@/lib/store/money/bills';
import { bookDay } from '@/lib/store/money/bookDay';
import { getBusinessProfile } from '@/lib/store/money/business';
import { getInvoice } from '@/lib/store/money/invoices';
import { setPaidOn } from '@/lib/store/money/payments';
import type { ReceiptRecord } from '@/lib/store/money/receipts';
import { mayHavePaid, receiptOfBill, receiptsForBills } from './totals/billsPaid';

/** What the farmer ticks off as paid. */
export type Payable = 'bill' | 'invoice';

/**
 * The day for what is ticked off now. A bill that has its receipt was paid on that day. On cash accounting it decides the
 * VAT return: null then, where only the farmer knows.
 */
export async function dayToTickOff(kind: Payable, recordId: string, open?: Db) {
  const receipt = kind === 'bill' && (await receiptFor(recordId, open));
  if (receipt) return bookDay(receipt.spentAt, receipt);
  return (await getBusinessProfile(open)).vatAccounting === 'cash' ? null : todayIso();
}

/** The receipt that a bill was paid with. */
async function receiptFor(billId: string, open?: Db) {
  const { bills, receipts } = await papersOf((await getBill(billId, open))?.amount, open);
  const bill = bills.find(({ id }) => id === billId);
  return bill && receiptOfBill(receiptsForBills(receipts, bills)).get(bill);
}

/**
 * The bills of which a new receipt may have paid one, as only the farmer knows, also where they wait to be approved: those still
 * to pay or ticked off on its day, then those that were ticked off on another one and have no receipt.
 */
export async function billsItMayPay(receipt: Pick<ReceiptRecord, 'supplier' | 'total' | 'spentAt'>, open?: Db) {
  if (isCredit({ amount: receipt.total })) return [];
  const { bills, receipts } = await papersOf(receipt.total, open);
  const receiptOf = receiptOfBill(receiptsForBills(receipts, bills));
  const added = { ...receipt, createdAt: nowIso() };
  const like = bills.filter((bill) => mayHavePaid(added, bill) && !(bill.paid && receiptOf.has(bill)));
  const isPast = ({ paid, paidOn }: BillRecord) => !!paid && paidOn !== receipt.spentAt;
  return [...like.filter((bill) => !isPast(bill)), ...like.filter(isPast)];
}

/** The bills and receipts of one sum, the oldest bill first: no others can belong together. */
async function papersOf(sum: number | null = null, open?: Db) {
  const bills = await select<BillRecord>(
    open,
    `SELECT * FROM bills WHERE ROUND(amount * 100) = ROUND(? * 100)
     ORDER BY confirmed = 0, COALESCE(billedOn, createdAt), createdAt`,
    sum,
  );
  const receipts = await select<ReceiptRecord>(
    open,
    'SELECT * FROM receipts WHERE ROUND(total * 100) = ROUND(? * 100)',
    sum,
  );
  return { bills, receipts };
}

/** Marks it paid on a day. The day that the ledger or another phone noted meanwhile stays. */
export const tickOff = (kind: Payable, recordId: string, day: string, open?: Db) =>
  write(async (db) => {
    const paper = await (kind === 'bill' ? getBill : getInvoice)(recordId, db);
    if (paper && !paper.paid) await setPaidOn(kind, recordId, day, db);
  }, open);
