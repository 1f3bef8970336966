import { daysBetween } from '@/lib/base/days';
import { groupBy } from '@/lib/base/groupBy';
import { isNumber } from '@/lib/base/json';
import { wholePence } from '@/lib/base/money';
import { bookDay } from '@/lib/store/money/bookDay';
import type { Row } from '@/lib/store/schema';

/** How many days a receipt may lie before or after the bill that it pays. */
const APART = 60;

/** A payee's or supplier's name as the books compare it: its letters and digits, without company words. */
export const normName = (name?: string | null) =>
  (name ?? '')
    .toLowerCase()
    .replace(/\b(ltd|limited|plc|llp|& co|and co|t\/a)\b/g, '')
    .replace(/[^a-z0-9]/g, '');

const overlap = (one: string, other: string) => one.includes(other) || other.includes(one);

/** Whether a payment and its paper name one firm, as far as the books can tell. */
export const sameFirm = (one?: string | null, other?: string | null) => overlap(normName(one), normName(other));

type Bill = Pick<Row<'bills'>, 'payee' | 'amount' | 'billedOn' | 'createdAt' | 'confirmed' | 'paidOn'>;
type Receipt = Pick<Row<'receipts'>, 'supplier' | 'total' | 'spentAt' | 'createdAt' | 'note'>;

/** What the farmer said of a receipt that looks like a bill's: it is another purchase. It stands in its note. */
export const NO_BILL = 'Not for a bill';

/**
 * The receipts that pay one of the bills, each with its bill, which carries the cost. A bill pays for one receipt at
 * most. Hand it the papers of all periods, in any order: a bill of March may be paid in April, and both years must see
 * the same pairs.
 */
export function receiptsForBills<R extends Receipt, B extends Bill>(
  receipts: readonly R[],
  bills: readonly B[],
): Map<R, B> {
  const booked = groupBy(
    bills.filter(({ amount, confirmed }) => isNumber(amount) && confirmed !== 0),
    ({ amount }) => wholePence(amount!),
  );
  const paid = receipts.filter(
    ({ total, note }) => isNumber(total) && booked.has(wholePence(total)) && note !== NO_BILL,
  );
  return new Map(
    [...groupBy(paid, ({ total }) => wholePence(total!))].flatMap(([sum, ofSum]) => pairUp(ofSum, booked.get(sum)!)),
  );
}

/**
 * The same among papers of one sum: the oldest receipt has the first choice, and takes the oldest bill. But one that was ticked
 * off on a receipt's day is that one's, as the farmer has said: no paper that comes later parts them.
 */
function pairUp<R extends Receipt, B extends Bill>(receipts: readonly R[], bills: readonly B[]): [R, B][] {
  const open = bills.map(comparedBill).sort(inOrder);
  const left = new Set(receipts.map(comparedReceipt).sort(inOrder));
  const pairs: [R, B][] = [];
  for (const isSaid of [true, false])
    for (const receipt of left) {
      const found = open.findIndex(
        (bill) => (!isSaid || bill.paper.paidOn === receipt.day) && mayBelongTogether(bill, receipt),
      );
      if (found < 0) continue;
      left.delete(receipt);
      pairs.push([receipt.paper, open.splice(found, 1)[0]!.paper]);
    }
  return pairs;
}

/** The same pairs by bill: the receipt that each was paid with. */
export const receiptOfBill = <R, B>(pairs: ReadonlyMap<R, B>) =>
  new Map([...pairs].map(([receipt, bill]) => [bill, receipt]));

/** Whether a bill may be one that a receipt of its sum paid, as far as the books can tell. */
export const mayHavePaid = (receipt: Omit<Receipt, 'note'>, bill: Bill) =>
  mayBelongTogether(comparedBill(bill), comparedReceipt(receipt));

type Compared = { firm: string; day: string };

const mayBelongTogether = (bill: Compared, receipt: Compared) =>
  !!bill.firm &&
  !!receipt.firm &&
  overlap(bill.firm, receipt.firm) &&
  Math.abs(daysBetween(bill.day, receipt.day)) <= APART;

function compared<Paper extends { createdAt: string }>(paper: Paper, name: string, own: string | null) {
  const day = bookDay(own, paper);
  return { paper, firm: normName(name), day, at: day + paper.createdAt };
}

const comparedBill = <B extends Bill>(bill: B) => compared(bill, bill.payee, bill.billedOn);
const comparedReceipt = <R extends Omit<Receipt, 'note'>>(receipt: R) =>
  compared(receipt, receipt.supplier, receipt.spentAt);

const inOrder = (a: { at: string }, b: { at: string }) => (a.at < b.at ? -1 : a.at > b.at ? 1 : 0);
