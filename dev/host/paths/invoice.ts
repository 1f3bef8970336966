import type { Remind, SendAgain } from '@/lib/books/lists/followUp';
import type { StoreDocument } from '@/lib/link/documents';
import type { ReserveNumber } from '@/lib/money/invoice/invoiceNumber';
import type { SendInvoice } from '@/lib/money/invoice/invoiceSending';
import { keepFile } from '../files';
import type { Answer, Asker, Host } from '../host';
import { takeInvoiceNumber } from '../invoiceNumbers';
import { keepInvoice, mailAgain, mailInvoice, mailReminder } from '../outbox';

type Asked = StoreDocument | ReserveNumber | SendInvoice | SendAgain | Remind;

export const invoice: Answer<{ ask: Asked['ask']; reply: Asked['reply'] }> = (host, body, from) => {
  if ('reserve' in body) return { seq: takeInvoiceNumber(host, from.farm, body.atLeast) };
  if ('store' in body) return { docPath: keepDocument(host, body, from) };
  if ('resend' in body) return mailAgain(host, body, from);
  if ('remind' in body) return mailReminder(host, body, from);
  return mailInvoice(host, body, from);
};

/** What is only looked at takes the place of what was looked at before under that name. */
const keepDocument = (host: Host, { preview, invoiceNumber, pdfBase64 }: StoreDocument['ask'], { farm }: Asker) =>
  preview
    ? keepFile(host, farm, `${invoiceNumber}.pdf`, Buffer.from(pdfBase64, 'base64'))
    : keepInvoice(host, farm, invoiceNumber, pdfBase64);
