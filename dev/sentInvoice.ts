import { blankLine, invoiceSums } from '@/lib/money/invoice/invoiceLines';
import { addInvoiceRec, listInvoices } from '@/lib/store/money/invoices';

/** What there was to charge. */
const { items, total } = invoiceSums([{ ...blankLine('20'), description: 'Baling <big>', amount: '100' }], true);

/** Records an invoice that was sent, and gives what reads it as it stands then. */
export async function sentInvoice(more: Partial<Parameters<typeof addInvoiceRec>[0]> = {}) {
  const invoice = { number: 'INV-0042', recipient: 'ned@b.example', customerName: 'Ned', items, total, ...more };
  await addInvoiceRec(invoice);
  return async () => (await listInvoices()).find(({ number }) => number === invoice.number)!;
}
