import { isDay, todayIso } from '@/lib/base/days';
import { save, type Db } from '@/lib/store/db';
import { update } from '@/lib/store/rows';

const setPaid = (table: 'bills' | 'invoices', recordId: string, paidOn: string | null, open?: Db) =>
  save((db) => update(db, table, recordId, { paid: paidOn ? 1 : 0, paidOn }), open);

/** Marks a bill paid today, or not paid. */
export const setBillPaid = (billId: string, paid: boolean, open?: Db) =>
  setPaid('bills', billId, paid ? todayIso() : null, open);

/** Marks an invoice paid today, or not paid. */
export const setInvoicePaid = (invoiceId: string, paid: boolean, open?: Db) =>
  setPaid('invoices', invoiceId, paid ? todayIso() : null, open);

/** Marks a bill, or for any other kind an invoice, paid on a day; a text that isn't a day changes nothing. */
export async function setPaidOn(kind: string, recordId: string, day: string, open?: Db) {
  if (isDay(day)) await setPaid(kind === 'bill' ? 'bills' : 'invoices', recordId, day, open);
}
