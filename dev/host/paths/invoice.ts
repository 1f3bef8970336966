import type { StoreDocument } from '@/lib/link/documents';
import { keepFile } from '../files';
import type { Answer } from '../host';
import { notPlayed } from '../play';

export const invoice: Answer<StoreDocument> = (host, { store, invoiceNumber, pdfBase64 }, { farm }) =>
  store
    ? { docPath: keepFile(host, farm, `${invoiceNumber}.pdf`, Buffer.from(pdfBase64, 'base64')) }
    : notPlayed('Sending invoices');
