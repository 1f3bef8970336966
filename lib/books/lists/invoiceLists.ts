import { listInvoices, type InvoiceRecord } from '@/lib/store/money/invoices';
import { byMonth } from './byMonth';

/** The farm's invoices, as the money lists show them. */
export async function readInvoiceLists() {
  const invoices = await listInvoices();
  const months = byMonth(
    invoices.filter(({ paid }) => paid),
    ({ paidOn, sentAt }) => paidOn || sentAt,
    ({ total }) => total,
  );
  return { unpaid: invoices.filter(({ paid }) => !paid), months, nothing: !invoices.length };
}

/** Who an invoice went to. */
export const customerOf = ({ customerName, recipient }: Pick<InvoiceRecord, 'customerName' | 'recipient'>) =>
  customerName || recipient;
