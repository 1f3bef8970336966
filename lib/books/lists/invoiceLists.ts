import { dayPaid } from '@/lib/money/whenPaid';
import { latestFirst } from '@/lib/store/money/bookDay';
import { listInvoices, type InvoiceRecord } from '@/lib/store/money/invoices';
import { byMonth } from './byMonth';

/** An invoice that was paid, in the accountant's list of a month. */
export type InvoiceItem = InvoiceRecord & {
  /** The day it was paid: YYYY-MM-DD. */
  date: string;
};

/** The farm's invoices, as the money lists show them. */
export async function readInvoiceLists() {
  const invoices = await listInvoices();
  const paid = invoices.filter((invoice) => invoice.paid).map((invoice) => ({ ...invoice, date: dayPaid(invoice) }));
  const months = byMonth<InvoiceItem>(
    paid.sort(latestFirst),
    ({ date }) => date,
    ({ total }) => total,
  );
  return { unpaid: invoices.filter((invoice) => !invoice.paid), months, nothing: !invoices.length };
}
