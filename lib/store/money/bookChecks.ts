import { wholePence } from '@/lib/base/money';
import { save, select, type Db } from '@/lib/store/db';
import { update } from '@/lib/store/rows';
import type { BillRecord } from './bills';
import { bookDay } from './bookDay';
import type { ReceiptRecord } from './receipts';
import { getVatScheme } from './vatAndYearEnd';

/** A receipt or bill that the farmer is asked about before the books can be trusted. */
export type SortItem = {
  kind: 'receipt' | 'bill';
  id: string;
  supplier: string;
  total: number | null;
  date: string;
};

/** The photo is a path on the service host. */
export type RefileItem = SortItem & { photoPath: string | null; subject: string | null; enterprise: string | null };

/** Receipts and bills without a VAT amount, the latest first. Only a VAT-registered farm is asked. */
export async function vatToFill(open?: Db): Promise<SortItem[]> {
  if ((await getVatScheme(open)) !== 'registered') return [];
  const receipts = await select<Pick<ReceiptRecord, 'id' | 'supplier' | 'total' | 'spentAt'>>(
    open,
    'SELECT id, supplier, total, spentAt FROM receipts WHERE vat IS NULL AND total IS NOT NULL',
  );
  const bills = await select<Pick<BillRecord, 'id' | 'payee' | 'amount' | 'billedOn' | 'createdAt'>>(
    open,
    `SELECT id, payee, amount, billedOn, createdAt FROM bills
     WHERE vat IS NULL AND amount IS NOT NULL AND confirmed <> 0`,
  );
  const items: SortItem[] = [
    ...receipts.map(({ spentAt, ...receipt }) => ({
      kind: 'receipt' as const,
      ...receipt,
      date: spentAt.slice(0, 10),
    })),
    ...bills.map((bill) => ({
      kind: 'bill' as const,
      id: bill.id,
      supplier: bill.payee,
      total: bill.amount,
      date: bookDay(bill.billedOn, bill),
    })),
  ];
  return items.sort((a, b) => (a.date < b.date ? 1 : a.date > b.date ? -1 : 0));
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
  const receipts = await select<ReceiptRecord>(
    open,
    `SELECT id, supplier, total, spentAt, photoUrl, enterprise FROM receipts
     WHERE COALESCE(category, '') IN ('', 'other') ORDER BY spentAt DESC`,
  );
  const bills = await select<BillRecord>(
    open,
    `SELECT id, payee, amount, billedOn, createdAt, subject, enterprise FROM bills
     WHERE COALESCE(category, '') IN ('', 'other') AND confirmed <> 0 ORDER BY createdAt DESC`,
  );
  return [
    ...receipts.map(({ id, supplier, total, spentAt, photoUrl, enterprise }) => ({
      kind: 'receipt' as const,
      id,
      supplier,
      total,
      date: spentAt,
      photoPath: photoUrl,
      subject: null,
      enterprise: enterprise || null,
    })),
    ...bills.map((bill) => ({
      kind: 'bill' as const,
      id: bill.id,
      supplier: bill.payee,
      total: bill.amount,
      date: bookDay(bill.billedOn, bill),
      photoPath: null,
      subject: bill.subject,
      enterprise: bill.enterprise || null,
    })),
  ];
}
