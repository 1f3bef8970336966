import { isObject } from '@/lib/base/json';
import { sumOf } from '@/lib/base/money';
import { invoiceHtml } from '@/lib/money/invoice/invoicePage';
import { letterhead } from '@/lib/money/invoice/letterhead';
import { getBusinessDetails } from '@/lib/store/money/business';
import { invoiceJob, invoiceLines, type InvoiceRecord } from '@/lib/store/money/invoices';
import { getVatScheme } from '@/lib/store/money/vatAndYearEnd';
import { customerOf } from './invoiceLists';

/**
 * An invoice's page, made anew from what is recorded of it, under today's business details; null for one that was sent
 * before its lines were recorded.
 */
export async function rebuiltInvoice(invoice: InvoiceRecord) {
  const items = invoiceLines(invoice).filter(isObject);
  if (!items.length) return null;
  const { number, sentAt, recipient, note, total } = invoice;
  const goods = sumOf(items.map(({ amount }) => Number(amount) || 0));
  const vat = sumOf(items.map((line) => Number(line.vat) || 0));
  return invoiceHtml({
    ...invoiceJob(invoice),
    ...letterhead(await getBusinessDetails(), await getVatScheme()),
    number,
    date: sentAt,
    customerName: customerOf(invoice),
    customerEmail: recipient,
    items,
    note,
    goods,
    vat,
    total: total ?? sumOf([goods, vat]),
  });
}
