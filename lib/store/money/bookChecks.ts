import { wholePence } from '@/lib/base/money';
import { save, select, selectOne, type Db } from '@/lib/store/db';
import { update } from '@/lib/store/rows';
import type { BillRecord } from './bills';
import { bookDay, latestFirst, mayCountIn } from './bookDay';
import type { ReceiptRecord } from './receipts';
import { getVatSchemes, schemeOn, vatTimes } from './vatAndYearEnd';

/** A receipt or bill that the farmer is asked about before the books can be trusted. */
export type SortItem = {
  kind: 'receipt' | 'bill';
  id: string;
  supplier: string;
  total: number | null;
  date: string;
};

/** The photo is a path on the service host. */
type RefileItem = SortItem & { photoPath: string | null; subject: string | null; enterprise: string | null };

type Receipt = Pick<ReceiptRecord, 'id' | 'supplier' | 'total' | 'spentAt' | 'createdAt'>;
type Bill = Pick<BillRecord, 'id' | 'payee' | 'amount' | 'billedOn' | 'createdAt'>;

const receiptItem = (receipt: Receipt): SortItem => {
  const { id, supplier, total } = receipt;
  return { kind: 'receipt', id, supplier, total, date: bookDay(receipt.spentAt, receipt) };
};

const billItem = (bill: Bill): SortItem => {
  const { id, payee, amount } = bill;
  return { kind: 'bill', id, supplier: payee, total: amount, date: bookDay(bill.billedOn, bill) };
};

/** Which receipts, and which bills. */
type Which = Record<'receipts' | 'bills', string>;

const WITHOUT_VAT: Which = {
  receipts: 'FROM receipts WHERE vat IS NULL AND total IS NOT NULL',
  bills: 'FROM bills WHERE vat IS NULL AND amount IS NOT NULL AND confirmed <> 0',
};
const UNFILED: Which = {
  receipts: "FROM receipts WHERE COALESCE(category, '') IN ('', 'other')",
  bills: "FROM bills WHERE COALESCE(category, '') IN ('', 'other') AND confirmed <> 0",
};

/** How many there are and what they come to: there may be thousands, which take seconds to read. */
async function countOf({ receipts, bills }: Which, open?: Db) {
  const found = await selectOne<{ count: number; total: number | null }>(
    open,
    `SELECT COUNT(*) AS count, SUM(ROUND(pounds * 10000)) / 10000 AS total
     FROM (SELECT total AS pounds ${receipts} UNION ALL SELECT amount ${bills})`,
  );
  return { count: found?.count ?? 0, total: wholePence(found?.total ?? 0) };
}

/** How many `vatToFill` gives. */
export async function countVatToFill(open?: Db) {
  const { scheme, vatBefore } = await getVatSchemes(open);
  if (scheme !== 'registered') return 0;
  return vatBefore ? (await vatToFill('', open)).length : (await countOf(WITHOUT_VAT, open)).count;
}

/** How many `itemsToRefile` gives, and what they come to. */
export const countToRefile = (open?: Db) => countOf(UNFILED, open);

/**
 * Receipts and bills without a VAT amount, the latest first, of the days on which the farm was VAT registered. One that has
 * left VAT is only asked for its last return, by the day on which that ends.
 */
export async function vatToFill(lastReturnTo = '', open?: Db): Promise<SortItem[]> {
  const { scheme, vatBefore } = await getVatSchemes(open);
  const to = scheme === 'registered' ? '9999-12-31' : lastReturnTo;
  if (!to) return [];
  // Where nobody said when the farm left VAT, it was registered until then.
  const times = vatTimes({ scheme: vatBefore ? scheme : 'registered', vatBefore });
  const isAsked = (day: string) => day <= to && schemeOn(day, times) === 'registered';
  const since = times.find((time) => time.scheme === 'registered')?.from ?? '';
  const receipts = await select<Receipt>(
    open,
    `SELECT id, supplier, total, spentAt, createdAt ${WITHOUT_VAT.receipts} AND ${mayCountIn('spentAt')}`,
    since,
    to,
  );
  const bills = await select<Bill>(
    open,
    `SELECT id, payee, amount, billedOn, createdAt ${WITHOUT_VAT.bills} AND ${mayCountIn('billedOn')}`,
    since,
    to,
  );
  const items = [...receipts.map(receiptItem), ...bills.map(billItem)];
  return items.filter(({ date }) => isAsked(date)).sort(latestFirst);
}

/** Answers what VAT was in a receipt, or for any other kind a bill; null takes the answer back. */
export const setLineVat = (kind: string, recordId: string, vat: number | null, open?: Db) =>
  save(
    (db) =>
      update(db, kind === 'receipt' ? 'receipts' : 'bills', recordId, { vat: vat === null ? null : wholePence(vat) }),
    open,
  );

/** Receipts and bills filed under nothing or under "other": the receipts first, each kind with its newest first. */
export async function itemsToRefile(open?: Db): Promise<RefileItem[]> {
  const receipts = await select<Receipt & Pick<ReceiptRecord, 'photoUrl' | 'enterprise'>>(
    open,
    `SELECT id, supplier, total, spentAt, createdAt, photoUrl, enterprise ${UNFILED.receipts} ORDER BY spentAt DESC`,
  );
  const bills = await select<Bill & Pick<BillRecord, 'subject' | 'enterprise'>>(
    open,
    `SELECT id, payee, amount, billedOn, createdAt, subject, enterprise ${UNFILED.bills} ORDER BY createdAt DESC`,
  );
  return [
    ...receipts.map((receipt) => ({
      ...receiptItem(receipt),
      photoPath: receipt.photoUrl,
      subject: null,
      enterprise: receipt.enterprise || null,
    })),
    ...bills.map((bill) => ({
      ...billItem(bill),
      photoPath: null,
      subject: bill.subject,
      enterprise: bill.enterprise || null,
    })),
  ];
}
