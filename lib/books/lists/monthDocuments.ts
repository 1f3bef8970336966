import { fmtCount, fmtDate, fmtMoney } from '@/lib/base/format';
import { html } from '@/lib/base/html';
import { printedTable, printout } from '@/lib/base/printout';
import { shareText } from '@/lib/device/share';
import { sharePdf } from '@/lib/link/documents';
import { keptFor } from '@/lib/link/farm/closedFarm';
import { paidMonthPdfHtml, paidPlainList, type PaidItem } from '@/lib/money/paidMonth';
import { metaOrNone } from '@/lib/store/meta';
import { customerOf } from '@/lib/store/money/invoices';
import type { MonthGroup } from './byMonth';
import type { InvoiceItem } from './invoiceLists';

/** What the accountant gets of a month: a PDF to file, or a list as plain text in a message. */

type PaidMonth = MonthGroup<PaidItem>;
type InvoiceMonth = MonthGroup<InvoiceItem>;

const farmName = async () => (await metaOrNone('farmName')) ?? '';

export async function sharePaidPdf({ label, list }: PaidMonth) {
  const page = await paidMonthPdfHtml(label, list, await farmName(), await keptFor());
  await sharePdf(page, `Paid ${label}`).catch((error: Error) => {
    throw new Error(error.message || 'Try a month with fewer photos.');
  });
}

export const sharePaidList = ({ label, list }: PaidMonth) =>
  shareText(paidPlainList(label, list), `Tavrel paid — ${label}`);

export async function shareInvoicesPdf(month: InvoiceMonth) {
  const title = `Invoices paid ${month.label}`;
  await sharePdf(invoicesPage(title, month, await farmName()), title);
}

export const shareInvoicesList = (month: InvoiceMonth) =>
  shareText(invoicesList(month), `Tavrel invoices paid — ${month.label}`);

const pounds = (amount: number | null) => `£${(amount ?? 0).toFixed(2)}`;

const invoicesList = ({ label, list, total }: InvoiceMonth) =>
  [
    `Invoices paid — ${label}`,
    '',
    ...list.map((invoice) =>
      [fmtDate(invoice.date), invoice.number, customerOf(invoice), pounds(invoice.total)].join('  '),
    ),
    '',
    `Total ${pounds(total)} — ${fmtCount(list.length, 'item')}`,
  ].join('\n');

function invoicesPage(title: string, { list, total }: InvoiceMonth, farm: string) {
  const head = html`<tr>
    <th>Number</th>
    <th>Customer</th>
    <th>Sent</th>
    <th>Paid</th>
    <th class="sum">Total</th>
  </tr>`;
  const rows = list.map(
    (invoice) =>
      html`<tr>
        <td>${invoice.number}</td>
        <td>${customerOf(invoice)}</td>
        <td>${fmtDate(invoice.sentAt)}</td>
        <td>${fmtDate(invoice.date)}</td>
        <td class="sum">${invoice.total !== null && fmtMoney(invoice.total)}</td>
      </tr>`,
  );
  const last = html`<tr class="total">
    <td colspan="4">Total</td>
    <td class="sum">${fmtMoney(total)}</td>
  </tr>`;
  return printout({
    title,
    css: CSS,
    body: html`<h1>${title}</h1>
      <p>${`${farm || 'Tavrel'} · ${fmtCount(list.length, 'item')}`}</p>
      ${printedTable(head, [...rows, last])}`,
  });
}

const CSS = `body { font: 13px -apple-system, Helvetica, Arial, sans-serif; color: #14170F }
h1 { margin: 0 0 4px; font-size: 22px }
p { margin: 0 0 16px; color: #5A6152 }
table { width: 100%; border-collapse: collapse }
th { padding: 7px 8px; text-align: left; background: #ECEEE7 }
td { padding: 6px 8px; vertical-align: top; border-bottom: 1px solid #DDE0D8 }
td:nth-child(2) { overflow-wrap: anywhere }
.sum { text-align: right; white-space: nowrap }
.total td { font-weight: bold; border-top: 2px solid #14170F; border-bottom: 0 }`;
