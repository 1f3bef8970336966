/*
 * Checks the printed invoice by its readable text. Each case lays a few changes over one plain
 * invoice, turns the page into text with "|" where tags were, and looks for pieces that must or
 * must not be there. As a piece can span several cells, it also proves their order and that
 * nothing stands between them.
 */
import { expect, test } from 'vitest';
import { blankLine, invoiceSums } from './invoiceLines';
import { invoiceHtml, type InvoiceDoc } from './invoicePage';

/**
 * One line of £100 at 20%, so goods are 100, VAT 20 and the total 120. A case that changes only
 * `items` keeps these sums, as the page doesn't add them up again.
 */
const { items, ...sums } = invoiceSums([{ ...blankLine('20'), description: 'Baling', amount: '100' }], true);
const line = items[0]!;
const invoice: InvoiceDoc = { number: 'INV-0042', date: '2026-09-01', items, ...sums };

/** What can be read on the page, its cells and lines parted by "|". */
const readOff = (doc: Partial<InvoiceDoc>) =>
  invoiceHtml({ ...invoice, ...doc })
    .replace(/<(style|script|title)>[^]*?<\/\1>|<s>.*?<\/s>/g, '')
    .replace(/<\/?[a-z][^>]*>|<!doctype html>/g, '|')
    .replace(/[\s|]*\|[\s|]*/g, '|');

// Each row has a title, the changes, the texts that must appear and those that must not. In "how
// to pay", 30 days from 2026-09-01 gives 01/10/2026, and the missing account name must leave no
// row behind.
test.each<[string, Partial<InvoiceDoc>, string[], string[]]>([
  [
    'one rate',
    {},
    ['Description|Amount|Baling|£100.00', 'Subtotal|£100.00|VAT (20%)|£20.00|Total due|£120.00'],
    ['Qty'],
  ],
  [
    'two rates, the percentage of an older line worked out',
    { items: [line, { ...line, vat: 0, vatPct: undefined }] },
    ['Description|VAT|Amount|Baling|20%|£100.00|Baling|0%|£100.00', 'VAT (20%)|£20.00|VAT (0%)|£0.00'],
    [],
  ],
  ['no VAT', { items: [{ ...line, vat: 0, vatPct: 0 }], vat: 0, vatNumber: '' }, ['|Total due|'], ['Subtotal', 'VAT']],
  [
    'the flat rate',
    { items: [{ ...line, vat: 4, vatPct: 4 }], taxLabel: 'Flat rate addition', vatNumber: '12' },
    ['Flat rate addition (4%)|£4.00', 'Flat rate certificate no. 12'],
    [],
  ],
  [
    'quantities and rates with all their decimals',
    { items: [{ ...line, qty: 2.5, unit: 'loads', rate: 0.3125 }] },
    ['Qty|Unit|Rate|Amount|Baling|2.5|load|£0.3125|£100.00'],
    [],
  ],
  [
    'lines by field',
    {
      fields: [{ name: 'Top', areaHa: 4.2, parcelRef: 'SO1' }, { name: ' ' }],
      items: [line, { ...line, field: 'Far' }, { ...line, field: 'Top' }, { ...line, field: ' ' }],
    },
    ['Field|SO1|Top · 4.20 ha', 'Top — 4.20 ha|Baling|£100.00|Far|Baling|£100.00|Across holding|Baling|£100.00|Baling'],
    ['Fields'],
  ],
  [
    'how to pay',
    { bank: { sortCode: '11 22 33', accountNumber: '123', terms: '30 days' }, due: '30 days' },
    ['Sort code|11-22-33|Account number|123|Reference|INV-0042', 'Notes &amp; payment terms|30 days', 'Due|01/10/2026'],
    ['Account name'],
  ],
  ['terms without an account', { bank: { terms: '30 days' } }, ['terms|30 days'], ['How to pay']],
  [
    'nothing from outside that could act',
    { customerName: '<b>Pratt & Co</b>', logo: 'https://elsewhere.example/x.png' },
    ['&lt;b&gt;Pratt &amp; Co&lt;/b&gt;'],
    ['elsewhere'],
  ],
])('prints %s', (_, doc, shown, absent) => {
  const page = readOff(doc);
  for (const text of shown) expect(page).toContain(text);
  // Texts that must be absent are short, so that they would be found in whatever cell they turned
  // up.
  for (const text of absent) expect(page).not.toContain(text);
});
