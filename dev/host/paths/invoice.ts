import type { StoreDocument } from '@/lib/link/documents';
import type { ReserveNumber } from '@/lib/money/invoiceNumber';
import { keepFile } from '../files';
import type { Answer } from '../host';
import { takeInvoiceNumber } from '../invoiceNumbers';
import { notPlayed } from '../play';

type Asked = StoreDocument | ReserveNumber;

export const invoice: Answer<{ ask: Asked['ask']; reply: Asked['reply'] }> = (host, body, { farm }) => {
  if ('reserve' in body) return { seq: takeInvoiceNumber(host, farm, body.atLeast) };
  if ('store' in body)
    return { docPath: keepFile(host, farm, `${body.invoiceNumber}.pdf`, Buffer.from(body.pdfBase64, 'base64')) };
  return notPlayed('Sending invoices');
};
