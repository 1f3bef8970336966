import { daysBetween } from '@/lib/base/days';
import { toIsoDay } from '@/lib/base/format';
import { wholePence } from '@/lib/base/money';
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

/**
 * Whether two bills are one paper: sum, due day and payee, or in its place the reference, are on both and agree, and
 * neither reference nor date on the bill differs.
 */
export const sameBill = (a: Bill, b: Bill) =>
  !!sameSum(a, b) && !!sameDueDay(a, b) && sameDate(a, b) !== false && sameFirmAndReference(a, b);

/**
 * Whether two bills may be one paper, as only the farmer can tell: the sum isn't on both, or just one of the days agrees. The
 * date on a typed one is mostly the day on which that was done, a few days after it came.
 */
export const looksLike = (a: Bill, b: Bill) =>
  sameSum(a, b) !== false && !!(sameDueDay(a, b) || sameDate(a, b, 3)) && sameFirmAndReference(a, b);

// Each of these three tells whether something agrees, and gives undefined where it isn't on both.

const sameSum = (a: Bill, b: Bill) => within(0, amountOf(a) - amountOf(b));
const sameDueDay = (a: Bill, b: Bill) => within(3, daysBetween(dueDay(a), dueDay(b)));
const sameDate = (a: Bill, b: Bill, most = 0) =>
  within(most, daysBetween(toIsoDay(a.billedOn) ?? '', toIsoDay(b.billedOn) ?? ''));

/** What is missing makes a difference NaN, which is neither near nor far. */
const within = (most: number, apart: number) => (Number.isNaN(apart) ? undefined : Math.abs(apart) <= most);

/** A reference stands in the payee's place where only one firm's bill can have it: "Feed" may be on anybody's. */
function sameFirmAndReference(a: Bill, b: Bill) {
  const [one, other] = [referenceOf(a), referenceOf(b)];
  if (samePayee(a.payee, b.payee)) return !one || !other || overlap(one, other);
  return one === other && one.length >= 6 && /\d/.test(one);
}

const amountOf = ({ amount }: Bill) => (amount == null || amount === '' ? NaN : wholePence(Number(amount)));
const dueDay = (bill: Bill) => toIsoDay(bill.due_date ?? bill.dueDate) ?? '';
const referenceOf = ({ reference }: Bill) => (reference ?? '').toLowerCase().replace(/[^a-z0-9]/g, '');

/** Whether one reference stands in the other with its numbers whole: INV-39 isn't part of INV-391. */
function overlap(a: string, b: string) {
  const [one, other] = [a, b].map((reference) => reference.replace(/\d+/g, '<$&>')) as [string, string];
  return one.includes(other) || other.includes(one);
}

/**
 * Drops e-mailed bills that wait to be checked and are the same as one the farm already keeps, which takes over what only
 * they have; gives their number. Two that both wait are never compared: one of them must stay.
 */
export const dropEmailedTwins = (open?: Db) =>
  write(async (db) => {
    const waiting = await select<BillRecord>(
      db,
      "SELECT * FROM bills WHERE confirmed = 0 AND source <> '' AND amount IS NOT NULL ORDER BY createdAt, id",
    );
    let dropped = 0;
    for (const bill of waiting) {
      const kept = (await keptOfSum(bill, db)).find((other) => sameBill(other, bill));
      if (!kept) continue;
      // With its reference the kept one is no copy of the next bill: each stands for one e-mailed bill at most.
      const { reference, docPath } = bill;
      await update(db, 'bills', kept.id, {
        reference: kept.reference || reference,
        docPath: kept.docPath || docPath,
      });
      await forgetBill(bill.id, db);
      dropped++;
    }
    if (dropped) db.changed();
    return dropped;
  }, open);

/** The kept bills of a bill's sum, or without one, the oldest first: no others can be the same. */
export const keptOfSum = ({ amount }: Pick<BillRecord, 'amount'>, open?: Db) =>
  select<BillRecord>(
    open,
    `SELECT * FROM bills
     WHERE (amount IS NULL OR amount BETWEEN ? AND ?) AND (confirmed <> 0 OR COALESCE(source, '') = '')
     ORDER BY createdAt, id`,
    amount === null ? -Number.MAX_VALUE : amount - 0.005,
    amount === null ? Number.MAX_VALUE : amount + 0.005,
  );
