import { isObject } from '@/lib/base/json';
import { sumOf } from '@/lib/base/money';
import { defaultPct, lineFromSent } from '@/lib/money/invoice/invoiceLines';
import { invoiceHtml } from '@/lib/money/invoice/invoicePage';
import { letterhead } from '@/lib/money/invoice/letterhead';
import { cleanVrn } from '@/lib/money/vatNumber';
import { getBusinessDetails } from '@/lib/store/money/business';
import { customerOf, invoiceJob, invoiceLines, type InvoiceLine, type InvoiceRecord } from '@/lib/store/money/invoices';
import { getVatScheme, type VatScheme } from '@/lib/store/money/vatAndYearEnd';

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
    ...(await headOf(items)),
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

/** The business as it is today, but for the VAT scheme: an invoice with VAT on it is worth nothing without its VAT number. */
async function headOf(items: readonly InvoiceLine[]) {
  const [business, now] = await Promise.all([getBusinessDetails(), getVatScheme()]);
  const scheme = schemeOf(items) ?? now;
  // A farm on the flat rate has its certificate's number where others have their VAT number.
  const isItsNumber = scheme === now || !!cleanVrn(business.vatNumber) === (scheme === 'registered');
  return letterhead(isItsNumber ? business : { ...business, vatNumber: '' }, scheme);
}

/** The scheme that lines were charged under, as far as their VAT tells. */
function schemeOf(items: readonly InvoiceLine[]): VatScheme | undefined {
  const taxed = items.filter(({ vat }) => Number(vat));
  if (!taxed.length) return undefined;
  return taxed.every((line) => lineFromSent(line).vatPct === defaultPct('flat')) ? 'flat' : 'registered';
}
