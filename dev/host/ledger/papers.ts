import { inCategory, outCategory } from '@/lib/money/categories';
import { receiptOfBill, receiptsForBills } from '@/lib/money/totals/billsPaid';
import { bookDay } from '@/lib/store/money/bookDay';
import { customerOf, invoiceVat } from '@/lib/store/money/invoices';
import type { LedgerKind } from '@/lib/store/money/ledgerSent';
import type { Host } from '../host';
import { recordsOf } from '../play';

/** A receipt, bill or invoice, as a ledger takes it. */
export type Paper = {
  kind: LedgerKind;
  id: string;
  day: string;
  who: string;
  total: number | null;
  vat: number;
  category: { key: string; label: string };
  /** Its photo or document, where the farm's phones sent one. */
  file: string | null;
  /** A receipt for a bill that is among the papers: the bill carries the cost. */
  isForBill?: boolean;
  /** A bill's own receipt, where that is among the papers. */
  receiptId?: string;
};

/** The farm's papers, the oldest first. A bill that came by e-mail counts once the farmer has checked it. */
export function papersOf(host: Host, farm: string): Paper[] {
  const [allReceipts, allBills] = [recordsOf(host, farm, 'receipts'), recordsOf(host, farm, 'bills')];
  const forBills = receiptsForBills(allReceipts, allBills);
  const receiptOf = receiptOfBill(forBills);
  const receipts = allReceipts.map((row) => ({
    kind: 'receipt' as const,
    id: row.id,
    day: bookDay(row.spentAt, row),
    who: row.supplier,
    total: row.total,
    vat: row.vat ?? 0,
    category: outCategory(row.category),
    file: row.photoUrl,
    isForBill: forBills.has(row),
  }));
  const bills = allBills
    .filter(({ confirmed }) => confirmed !== 0)
    .map((row) => ({
      kind: 'bill' as const,
      id: row.id,
      day: bookDay(row.billedOn, row),
      who: row.payee,
      total: row.amount,
      vat: row.vat ?? 0,
      category: outCategory(row.category),
      file: row.docPath,
      receiptId: receiptOf.get(row)?.id,
    }));
  const invoices = recordsOf(host, farm, 'invoices').map((row) => ({
    kind: 'invoice' as const,
    id: row.id,
    day: bookDay(row.sentAt, row),
    who: customerOf(row),
    total: row.total,
    vat: invoiceVat(row),
    category: inCategory(row.category || 'invoiced'),
    file: row.docPath,
  }));
  return [...receipts, ...bills, ...invoices].sort((a, b) => a.day.localeCompare(b.day) || a.id.localeCompare(b.id));
}
