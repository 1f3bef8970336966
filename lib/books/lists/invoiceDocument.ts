import { textIn } from '@/lib/base/shape';
import { Told } from '@/lib/device/dialogs';
import { ask } from '@/lib/link/ask';
import { openFarmDoc, pdfBase64, printDoc, type StoreDocument } from '@/lib/link/documents';
import { Refused } from '@/lib/link/failures';
import { keptFor } from '@/lib/link/farm/closedFarm';
import { setInvoiceDocPath, type InvoiceRecord } from '@/lib/store/money/invoices';
import { rebuiltInvoice } from './rebuiltInvoice';
import { openStored } from './storedDocument';

/**
 * Opens an invoice as the customer got it. Where the service host has no copy, or no longer, it is made anew and kept
 * there from now on; where the host can't keep it, the print dialog shows it.
 */
export async function openInvoice(invoice: InvoiceRecord) {
  const { id, number, docPath } = invoice;
  if (docPath && (await openStored(docPath))) return;
  const page = await rebuiltInvoice(invoice);
  if (!page)
    throw new Told('Nothing kept for this one', 'It was sent before Tavrel started keeping a copy of what was on it.');
  const joinCode = await keptFor();
  const pdf = joinCode && (await pdfBase64(page).catch(() => null)); // not every browser makes one
  const kept = joinCode && pdf && (await keep({ joinCode, invoiceNumber: number, pdfBase64: pdf }));
  if (!kept) return printDoc(page);
  await setInvoiceDocPath(id, kept).catch(() => {}); // then it is made again the next time
  await openFarmDoc(kept, joinCode);
}

/** Gives where the service host keeps it from now on. */
const keep = (copy: Omit<StoreDocument['ask'], 'store'>) =>
  ask<StoreDocument>('/api/invoice', { store: true, ...copy }).then(
    ({ docPath }) => textIn(docPath),
    (error) => {
      if (error instanceof Refused) return undefined;
      throw new Told("Couldn't open it", 'Try again when you have a signal.');
    },
  );
