import { useState } from 'react';
import { todayIso } from '@/lib/base/days';
import { isSure, tell } from '@/lib/device/dialogs';
import { viewInvoicePdf } from '@/lib/link/documents';
import { numberInHand } from '@/lib/money/invoice/invoiceNumber';
import { invoiceHtml } from '@/lib/money/invoice/invoicePage';
import { dropInvoice, invoiceUnderWay, sendInvoice, type OutgoingInvoice } from '@/lib/money/invoice/invoiceSending';
import { invoiceToSend, whatInvoiceLacks } from '@/lib/money/invoice/invoiceToSend';
import { neverLeft } from '@/lib/money/invoice/neverLeft';
import { arrival } from '@/lib/store/arrival';
import { getBusinessDetails } from '@/lib/store/money/business';
import type { Records } from '@/ui/useRecords';
import type { Invoice } from './useInvoice';

/** Views and sends the invoice in the wizard, or sends again the one that is `underWay`. */
export function useSending(invoice: Invoice, underWay: Records<OutgoingInvoice | null>) {
  const [number] = useState(numberInHand);
  const [busy, setBusy] = useState<'viewing' | 'sending' | null>(null);
  const kept = underWay.data ?? null;

  const isWhole = async () => {
    const coming = invoice.coming ?? (await arrival()); // they may be here and not yet read
    const missing = kept ? null : coming ? STILL_TO_COME : whatInvoiceLacks(invoice);
    if (missing) await tell('Not quite', missing);
    return !missing;
  };

  const make = async (under: () => Promise<string>) => {
    const business = invoice.business ?? (await getBusinessDetails());
    return invoiceToSend(invoice, business, await under(), todayIso());
  };

  const view = async () => {
    if (!(await isWhole())) return;
    setBusy('viewing');
    try {
      const { doc } = await make(number.look);
      await viewInvoicePdf(invoiceHtml(doc), doc.number);
    } catch {
      await tell("Couldn't open it", 'Try again in a minute.');
    }
    setBusy((now) => (now === 'viewing' ? null : now));
  };

  const send = async () => {
    setBusy('sending');
    try {
      return await sendInvoice(kept ?? (await make(number.take).catch(neverLeft)));
    } catch (error) {
      // One that may have gone takes its number with it.
      if (await invoiceUnderWay().catch(() => true)) number.letGo();
      await underWay.reload();
      setBusy(null);
      throw error;
    }
  };

  const drop = async () => {
    if (!kept) return;
    const { number, customerName } = kept.doc;
    const message = `${customerName} may have it already. It won't be in your records, and the next invoice takes a new number.`;
    if (!(await isSure(`Drop ${number}?`, message, 'Drop it'))) return;
    await dropInvoice(kept);
    await underWay.reload();
  };

  return { kept, busy, isWhole, view, send, drop };
}
/** Without them an invoice would have no name on it, and perhaps the wrong VAT. */
const STILL_TO_COME = 'Your business details are still on their way to this phone. Try again in a minute.';

export type Sending = ReturnType<typeof useSending>;
