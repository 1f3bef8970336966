import { textIn } from '@/lib/base/shape';
import { Told } from '@/lib/device/dialogs';
import { fullPhone } from '@/lib/device/fullPhone';
import { ask } from '@/lib/link/ask';
import { pdfBase64 } from '@/lib/link/documents';
import { mayHaveGone, NotSent, Refused, saidBy } from '@/lib/link/failures';
import { keptFor } from '@/lib/link/farm/closedFarm';
import { save, write, type Db } from '@/lib/store/db';
import { setJobRateVat, type JobRateRecord } from '@/lib/store/land/jobRates';
import { meta, removeMeta, setMeta } from '@/lib/store/meta';
import { rememberCustomer } from '@/lib/store/money/customers';
import { addInvoiceRec, getInvoice, type InvoiceJob, type InvoiceLine } from '@/lib/store/money/invoices';
import { invoiceHtml, type InvoiceDoc } from './invoicePage';
import { neverLeft } from './neverLeft';

/**
 * A customer must get an invoice once, and one that went out must get into the records. So an invoice is kept on this
 * phone from before its request leaves until it is recorded, or known not to have gone. Sent again it has the same number,
 * recipient and lines, by which the service host knows it and doesn't send it twice.
 */

export type SendInvoice = {
  ask: {
    to: string;
    customerName: string;
    farmName?: string;
    items: readonly InvoiceLine[];
    note?: string;
    invoiceNumber: string;
    pdfBase64?: string;
    taxLabel: string;
    joinCode?: string;
  };
  reply: { invoiceNumber?: string; total?: number; docPath?: string };
};

/** An invoice as it goes out, and what is recorded with it. */
export type OutgoingInvoice = {
  id: string;
  doc: InvoiceDoc &
    Record<'date' | 'tradingName' | 'customerName' | 'customerEmail' | 'note' | 'taxLabel', string> & {
      items: InvoiceLine[];
    };
  job: InvoiceJob;
  category: string | null;
  enterprise: string;
  /** Of the customer; not printed. */
  holdingNumber: string;
  vatRegistered: boolean | null;
  /** Saved jobs whose percentage was another on this invoice; none were kept with it once. */
  retaxed?: Pick<JobRateRecord, 'id' | 'vatRate'>[];
};

/** The invoice that may have gone out and isn't recorded. As long as there is one, no other can be sent. */
export const invoiceUnderWay = async (open?: Db) => (await meta('invoiceUnderWay', open)) as OutgoingInvoice | null;

/** What the service host answered to invoices that couldn't be recorded then: those needn't be sent again. */
const answers = new Map<string, SendInvoice['reply']>();

/** Whether it is known to have gone out. */
export const hasGone = ({ id }: OutgoingInvoice) => answers.has(id);

const sending = new Map<string, ReturnType<typeof sendAndRecord>>();

/**
 * Sends an invoice and records it; the same again where that failed. Whoever sends it meanwhile, as from a second wizard,
 * waits for the same answer. It fails with what to tell the farmer.
 */
export function sendInvoice(invoice: OutgoingInvoice) {
  const { id } = invoice;
  const sent = sending.get(id) ?? sendAndRecord(invoice).finally(() => sending.delete(id));
  sending.set(id, sent);
  return sent;
}

async function sendAndRecord(invoice: OutgoingInvoice) {
  const { id, doc } = invoice;
  const answer = answers.get(id) ?? (await send(invoice));
  answers.set(id, answer);
  const number = textIn(answer.invoiceNumber) || doc.number;
  const total = Number.isFinite(answer.total) ? answer.total! : doc.total;
  await record(invoice, { number, total, docPath: textIn(answer.docPath) || null }).catch(async () => {
    const why = (await fullPhone()) ?? 'Try again in a minute.';
    throw new Told('Sent, but not saved', `Invoice ${number} is away, but it isn't in your records yet. ${why}`);
  });
  answers.delete(id);
  await rememberFor(invoice).catch(() => {}); // the invoice is what counts
  return { number, total };
}

/** Keeps what an invoice said of the customer and the jobs for the next one. */
const rememberFor = ({ doc, holdingNumber, vatRegistered, retaxed = [] }: OutgoingInvoice) =>
  save(async (db) => {
    const { customerName: name, customerEmail: email, customerAddress: address } = doc;
    await rememberCustomer({ name, email, address, holdingNumber, vatRegistered }, db);
    for (const { id, vatRate } of retaxed) await setJobRateVat(id, vatRate, db);
  });

async function send(invoice: OutgoingInvoice) {
  const { doc } = invoice;
  const pdf = await pdfBase64(invoiceHtml(doc)).catch(() => undefined);
  const { isFirstTry, joinCode } = await keep(invoice).catch(neverLeft);
  try {
    return await ask<SendInvoice>('/api/invoice', {
      to: doc.customerEmail,
      customerName: doc.customerName,
      ...(doc.tradingName && { farmName: doc.tradingName }),
      items: doc.items,
      ...(doc.note && { note: doc.note }),
      invoiceNumber: doc.number,
      ...(pdf && { pdfBase64: pdf }),
      taxLabel: doc.taxLabel,
      ...(joinCode && { joinCode }),
    });
  } catch (error) {
    // That it didn't go this time says nothing of the time before.
    if (isFirstTry && !mayHaveGone(error)) await dropInvoice(invoice).catch(() => {});
    throw new Told(...whyNot(error, isFirstTry));
  }
}

/** Keeps an invoice until it is known what became of it, and gives what the request needs to know. */
const keep = (invoice: OutgoingInvoice) =>
  write(async (db) => {
    const kept = await invoiceUnderWay(db);
    if (kept && kept.id !== invoice.id) throw new Error('Another invoice is under way');
    if (!kept) await setMeta('invoiceUnderWay', invoice, db);
    return { isFirstTry: !kept, joinCode: await keptFor(db) };
  });

/** Lets go of an invoice that is recorded or didn't go out, or that the farmer no longer wants. */
export const dropInvoice = ({ id }: OutgoingInvoice, open?: Db) =>
  write(async (db) => {
    if ((await invoiceUnderWay(db))?.id === id) await removeMeta('invoiceUnderWay', db);
  }, open);

/** Records an invoice once, however often it is answered; also one that was dropped before its answer came. */
const record = (invoice: OutgoingInvoice, sent: { number: string; total: number; docPath: string | null }) =>
  save(async (db) => {
    const { id, doc, job, category, enterprise } = invoice;
    await dropInvoice(invoice, db);
    if (await getInvoice(id, db)) return;
    await addInvoiceRec(
      {
        ...sent,
        id,
        recipient: doc.customerEmail,
        customerName: doc.customerName,
        items: doc.items,
        note: doc.note || null,
        job,
        category,
        enterprise,
        sentAt: doc.date,
      },
      db,
    );
  });

function whyNot(error: unknown, isFirstTry: boolean): [title: string, message: string] {
  const nothing = isFirstTry ? ' — nothing was sent' : '';
  if (error instanceof NotSent) return ['No signal', `Try again when you have bars${nothing}.`];
  if (mayHaveGone(error) || !(error instanceof Refused))
    return ['No answer', 'It may have gone already. Try again in a minute: it keeps its number.'];
  return ["Didn't send", saidBy(error) || `That wasn't accepted${nothing}. (Error ${error.status}.)`];
}
