import type { StoreDocument } from '@/lib/link/documents';
import type { ReserveNumber } from '@/lib/money/invoiceNumber';
import type { SendInvoice } from '@/lib/money/invoiceSending';
import { keepFile } from '../files';
import type { Answer } from '../host';
import { takeInvoiceNumber } from '../invoiceNumbers';
import { mailInvoice } from '../outbox';
import { notPlayed } from '../play';

type Asked = StoreDocument | ReserveNumber | SendInvoice;

export const invoice: Answer<{ ask: Asked['ask']; reply: Asked['reply'] }> = (host, body, from) => {
  if ('reserve' in body) return { seq: takeInvoiceNumber(host, from.farm, body.atLeast) };
  if ('store' in body)
    return { docPath: keepFile(host, from.farm, `${body.invoiceNumber}.pdf`, Buffer.from(body.pdfBase64, 'base64')) };
  if ('remind' in body || 'resend' in body) return notPlayed('Chasing invoices');
  return mailInvoice(host, body, from);
};
