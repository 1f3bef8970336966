import { daysBetween } from '@/lib/base/days';
import { groupBy } from '@/lib/base/groupBy';
import { wholePence } from '@/lib/base/money';

/** How many days a receipt may lie before or after the bill that it pays. */
const APART = 60;

/** A payee's or supplier's name as the books compare it: its letters and digits, without company words. */
export const normName = (name?: string | null) =>
  (name ?? '')
    .toLowerCase()
    .replace(/\b(ltd|limited|plc|llp|& co|and co|t\/a)\b/g, '')
    .replace(/[^a-z0-9]/g, '');

/** A sum that went to a firm, on a day. */
type Paid = { firm: string; amount: number; day: string };

/** Tells which receipts pay one of the bills, whose cost is booked already. A bill pays for one receipt at most. */
export function billsPaid(bills: readonly Paid[]) {
  const open = groupBy(
    bills.map((bill) => ({ ...bill, firm: normName(bill.firm) })).filter(({ firm }) => firm),
    ({ amount }) => wholePence(amount),
  );
  return (receipt: Paid) => {
    const firm = normName(receipt.firm);
    const same = open.get(wholePence(receipt.amount));
    if (!firm || !same) return false;
    const found = same.findIndex(
      (bill) =>
        (bill.firm.includes(firm) || firm.includes(bill.firm)) && Math.abs(daysBetween(bill.day, receipt.day)) <= APART,
    );
    if (found >= 0) same.splice(found, 1);
    return found >= 0;
  };
}
