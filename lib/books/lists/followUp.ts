import { textIn } from '@/lib/base/shape';
import { Told, type Words } from '@/lib/device/dialogs';
import { ask } from '@/lib/link/ask';
import { pdfBase64 } from '@/lib/link/documents';
import { mayHaveGone, NotSent, Refused, saidBy } from '@/lib/link/failures';
import { keptFor } from '@/lib/link/farm/closedFarm';
import { neverLeft } from '@/lib/money/invoice/neverLeft';
import { getBusinessDetails } from '@/lib/store/money/business';
import { setInvoiceDocPath, type InvoiceRecord } from '@/lib/store/money/invoices';
import { rebuiltInvoice } from './rebuiltInvoice';

/**
 * What goes to a customer about an invoice that they have. Unlike a new invoice, each may go any number of times, so
 * nothing tells after a lost answer whether it went: then that is what the farmer is told.
 */

type About = Pick<InvoiceRecord, 'total'> & { to: string; invoiceNumber: string };

/** The invoice once more: the copy that the service host keeps, or one made anew. */
export type SendAgain = {
  ask: About & { resend: true; customerName?: string; farmName?: string; joinCode?: string } & (
      { docPath: string } | { pdfBase64: string }
    );
  reply: { docPath?: string };
};

/** A polite reminder that it is still to be paid. */
export type Remind = {
  ask: About & Pick<InvoiceRecord, 'customerName'> & { remind: true };
  reply: object;
};

const about = ({ recipient, number, total }: InvoiceRecord): About => ({
  to: recipient,
  invoiceNumber: number,
  total,
});

/** Sends an invoice again, and gives what to say of it; it fails with what to tell the farmer. */
export async function sendAgain(invoice: InvoiceRecord): Promise<Words> {
  const { id, number, recipient, customerName, docPath } = invoice;
  const [joinCode, { tradingName }] = await Promise.all([keptFor(), getBusinessDetails()]).catch(neverLeft);
  const farmName = tradingName.trim();
  const send = (copy: { docPath: string } | { pdfBase64: string }) =>
    ask<SendAgain>('/api/invoice', {
      resend: true,
      ...about(invoice),
      ...(customerName && { customerName }),
      ...(farmName && { farmName }),
      ...(joinCode && { joinCode }),
      ...copy,
    });
  const sendStored = async () => {
    if (!docPath || !joinCode) return null;
    return send({ docPath }).catch((error) => {
      if (error instanceof Refused && error.status === 404) return null; // the host no longer has it
      throw error;
    });
  };
  try {
    const answer = (await sendStored()) ?? (await send({ pdfBase64: await pdfOf(invoice) }));
    // Also over an old address: nothing is kept there any more.
    const kept = textIn(answer.docPath);
    if (kept && kept !== docPath) await setInvoiceDocPath(id, kept).catch(() => {});
  } catch (error) {
    throw whyNot(error, {
      maybe: 'It may have gone already. Ask them before you send it again.',
      offline: 'Try again when you have bars. Nothing was sent.',
      refused: 'Nothing was sent. Try again in a minute.',
    });
  }
  return ['Sent again', `${number} is on its way to ${recipient}.`];
}

async function pdfOf(invoice: InvoiceRecord) {
  const page = await rebuiltInvoice(invoice).catch(neverLeft);
  if (!page)
    throw new Told(
      'Nothing kept for this one',
      'It was sent before Tavrel started keeping a copy, so there is nothing to send again.',
    );
  return pdfBase64(page).catch((error: Error) => {
    throw new Told("Didn't send", `Nothing was sent. ${error.message}`.trim());
  });
}

/** Reminds a customer of an unpaid invoice, likewise. */
export async function chase(invoice: InvoiceRecord): Promise<Words> {
  const { customerName, recipient } = invoice;
  await ask<Remind>('/api/invoice', { remind: true, ...about(invoice), customerName }).catch((error) => {
    throw whyNot(error, {
      maybe: 'It may have gone already. Leave it a few days before you chase again.',
      offline: 'Try again when you have bars.',
      refused: 'Nothing was sent — try again in a minute.',
    });
  });
  return ['Reminder sent', `A polite chase is on its way to ${recipient}.`];
}

function whyNot(error: unknown, say: Record<'maybe' | 'offline' | 'refused', string>) {
  if (error instanceof Told) return error;
  if (error instanceof NotSent) return new Told('No signal', say.offline);
  if (mayHaveGone(error) || !(error instanceof Refused)) return new Told('No answer', say.maybe);
  return new Told("Didn't send", saidBy(error) || `${say.refused} (Error ${error.status}.)`);
}
