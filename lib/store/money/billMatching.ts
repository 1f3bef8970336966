import { daysBetween } from '@/lib/base/days';
import { toIsoDay } from '@/lib/base/format';
import { select, write, type Db } from '@/lib/store/db';
import { forgetBill, type BillRecord } from './bills';

/** A bill from the store, or in the form that the service host sends it. */
type Bill = {
  payee?: string | null;
  amount?: number | string | null;
  reference?: string | null;
  dueDate?: string | null;
  due_date?: string | null;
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

export function sameBill(a: Bill, b: Bill) {
  // What is missing makes these NaN, which is neither near nor far. A reference alone never makes two bills one: an
  // account number stands on every month's.
  const pounds = Math.abs(amountOf(a) - amountOf(b));
  const days = Math.abs(daysBetween(dueDay(a), dueDay(b)));
  if (pounds >= 0.005 || days > 14) return false;
  const [one, other] = [referenceOf(a), referenceOf(b)];
  const payee = samePayee(a.payee, b.payee);
  if (one.length < 3 || other.length < 3) return payee && pounds < 0.005 && days <= 3;
  if (payee) return overlap(one, other);
  return one === other && one.length >= 6 && /\d/.test(one) && pounds < 0.005;
}

const amountOf = ({ amount }: Bill) => (amount == null || amount === '' ? NaN : Number(amount));
const dueDay = (bill: Bill) => toIsoDay(bill.due_date ?? bill.dueDate) ?? '';
const referenceOf = ({ reference }: Bill) => (reference ?? '').toLowerCase().replace(/[^a-z0-9]/g, '');

/** Whether one reference stands in the other with its numbers whole: INV-39 isn't part of INV-391. */
function overlap(a: string, b: string) {
  const [one, other] = [a, b].map((reference) => reference.replace(/\d+/g, '<$&>')) as [string, string];
  return one.includes(other) || other.includes(one);
}

type Compared = Pick<BillRecord, 'id' | 'payee' | 'amount' | 'reference' | 'dueDate'>;

/**
 * Drops e-mailed bills that wait to be checked and are the same as one the farm already keeps; gives their number.
 * Two that both wait are never compared: one of them must stay.
 */
export const dropEmailedTwins = (open?: Db) =>
  write(async (db) => {
    const waiting = await select<Compared>(
      db,
      `SELECT id, payee, amount, reference, dueDate FROM bills WHERE confirmed = 0 AND source <> ''`,
    );
    let dropped = 0;
    for (const bill of waiting) {
      if (!(await keptTwin(bill, db))) continue;
      await forgetBill(bill.id, db);
      dropped++;
    }
    if (dropped) db.changed();
    return dropped;
  }, open);

/** A kept bill that is the same as this one, which isn't among them. */
export const keptTwin = async (bill: Omit<Compared, 'id'>, open?: Db) =>
  (await keptLike(bill, open)).find((kept) => sameBill(kept, bill));

/** The kept bills that may be the same as this one: bills of different amounts never are. */
const keptLike = ({ amount }: Pick<Compared, 'amount'>, open?: Db) =>
  select<Compared>(
    open,
    `SELECT id, payee, amount, reference, dueDate FROM bills
     WHERE (amount IS NULL OR amount BETWEEN ? AND ?) AND (confirmed <> 0 OR COALESCE(source, '') = '')`,
    amount === null ? -Number.MAX_VALUE : amount - 0.005,
    amount === null ? Number.MAX_VALUE : amount + 0.005,
  );
