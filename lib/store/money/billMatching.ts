import { daysBetween } from '@/lib/base/days';
import { toIsoDay } from '@/lib/base/format';
import { select, write, type Db } from '@/lib/store/db';
import { update } from '@/lib/store/rows';
import { forgetBill, type BillRecord } from './bills';

/** A bill from the store, or in the form that the service host sends it. */
type Bill = {
  payee?: string | null;
  amount?: number | string | null;
  reference?: string | null;
  dueDate?: string | null;
  due_date?: string | null;
  billedOn?: string | null;
};

const COMPANY_WORDS = 'ltd limited plc llp llc inc co company the and uk group trading as ta'.split(' ');

/** A payee's name as it is compared: without company words, spaces and signs. */
export const payeeKey = (name?: string | null) =>
  (name ?? '')
    .toLowerCase()
    .replaceAll('&', ' and ')
    .split(/[^a-z0-9]+/)
    .filter((word) => !COMPANY_WORDS.includes(word))
    .join('');

/** Whether two names are one payee's: "Ridge Feeds" is also "Ridge Feeds (Northern) Ltd". */
export function samePayee(a?: string | null, b?: string | null) {
  const [short = '', long = ''] = [payeeKey(a), payeeKey(b)].sort((one, other) => one.length - other.length);
  return short !== '' && (short === long || (short.length >= 5 && long.startsWith(short)));
}

/** Whether two bills are one paper: all that both tell agrees. */
export function sameBill(a: Bill, b: Bill) {
  // What is missing makes these NaN, which is neither near nor far.
  const [pounds, days] = [poundsApart(a, b), daysApart(a, b)];
  if (pounds >= 0.005 || days > 3 || (a.billedOn && b.billedOn && a.billedOn !== b.billedOn)) return false;
  const [one, other] = [referenceOf(a), referenceOf(b)];
  const payee = samePayee(a.payee, b.payee);
  if (one.length < 3 || other.length < 3) return payee && pounds < 0.005 && days <= 3;
  if (payee) return overlap(one, other);
  return one === other && one.length >= 6 && /\d/.test(one) && pounds < 0.005;
}

/** Whether two bills may be one paper, as only the farmer can tell: payee and sum are the same, and either of the days. */
export const looksLike = (a: Bill, b: Bill) =>
  poundsApart(a, b) < 0.005 &&
  samePayee(a.payee, b.payee) &&
  (daysApart(a, b) <= 3 || (!!a.billedOn && a.billedOn === b.billedOn));

const amountOf = ({ amount }: Bill) => (amount == null || amount === '' ? NaN : Number(amount));
const poundsApart = (a: Bill, b: Bill) => Math.abs(amountOf(a) - amountOf(b));
const dueDay = (bill: Bill) => toIsoDay(bill.due_date ?? bill.dueDate) ?? '';
const daysApart = (a: Bill, b: Bill) => Math.abs(daysBetween(dueDay(a), dueDay(b)));
const referenceOf = ({ reference }: Bill) => (reference ?? '').toLowerCase().replace(/[^a-z0-9]/g, '');

/** Whether one reference stands in the other with its numbers whole: INV-39 isn't part of INV-391. */
function overlap(a: string, b: string) {
  const [one, other] = [a, b].map((reference) => reference.replace(/\d+/g, '<$&>')) as [string, string];
  return one.includes(other) || other.includes(one);
}

/**
 * Drops e-mailed bills that wait to be checked and are the same as one the farm already keeps; gives their number.
 * Two that both wait are never compared: one of them must stay.
 */
export const dropEmailedTwins = (open?: Db) =>
  write(async (db) => {
    const waiting = await select<BillRecord>(
      db,
      "SELECT * FROM bills WHERE confirmed = 0 AND source <> '' ORDER BY createdAt, id",
    );
    let dropped = 0;
    for (const bill of waiting) {
      const kept = (await keptOfSum(bill, db)).find((other) => sameBill(other, bill));
      if (!kept) continue;
      // With its reference the kept one is no copy of the next bill: each stands for one e-mailed bill at most.
      await update(db, 'bills', kept.id, {
        reference: kept.reference || bill.reference,
        docPath: kept.docPath || bill.docPath,
      });
      await forgetBill(bill.id, db);
      dropped++;
    }
    if (dropped) db.changed();
    return dropped;
  }, open);

/** The kept bills of a bill's sum, or without one: no others can be the same. */
export const keptOfSum = ({ amount }: Pick<BillRecord, 'amount'>, open?: Db) =>
  select<BillRecord>(
    open,
    `SELECT * FROM bills
     WHERE (amount IS NULL OR amount BETWEEN ? AND ?) AND (confirmed <> 0 OR COALESCE(source, '') = '')`,
    amount === null ? -Number.MAX_VALUE : amount - 0.005,
    amount === null ? Number.MAX_VALUE : amount + 0.005,
  );
