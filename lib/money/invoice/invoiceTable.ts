/*
 * Builds two tables of a printed invoice as HTML: its lines, and the sums that follow them.
 * `lineTable` looks at all the lines first to settle which columns show, and hands that decision
 * through `rowsHtml` to `lineRow`, so that headings, group rows and lines agree on their cells.
 * Both tables take a line's percentage from `linePct`, which keeps the tax column in step with the
 * tax rows of the totals.
 */
import { fmtExactQty, fmtMoney, fmtQty, fmtRate, unitLabel } from '@/lib/base/format';
import { groupBy } from '@/lib/base/groupBy';
import { html, type Html } from '@/lib/base/html';
import { isNumber } from '@/lib/base/json';
import { sumOf } from '@/lib/base/money';
import { printedTable } from '@/lib/base/printout';
import type { InvoiceDoc } from './invoicePage';

/** The lines of a printed invoice, and what they add up to. */

type Line = InvoiceDoc['items'][number];

/** A line's tax in per cent. */
function linePct({ vatPct, vat, amount }: Line) {
  // A stored 0 is a number too, so it is returned here and never worked out again from the sums.
  if (isNumber(vatPct)) return vatPct;
  // Worked out to one decimal: 30 of tax on 150 is 0.2, times 1000 is 200, over 10 is 20. An
  // amount of zero or less gives 0, which also avoids dividing by zero.
  return amount > 0 && vat > 0 ? Math.round((vat / amount) * 1000) / 10 : 0;
}

/**
 * A quantity of 0 counts as one; a missing quantity doesn't.
 */
const hasQty = ({ qty }: Line) => isNumber(qty);
/**
 * `Number` drops the zeros that `toFixed` leaves: 12.50 becomes 12.5%, and 20.00 becomes 20%.
 */
const perCent = (pct: number) => `${Number(pct.toFixed(2))}%`;

/**
 * Gives false for a missing area and for 0, so callers can filter it out.
 */
export const area = (areaHa?: number | null) => !!areaHa && `${fmtQty(areaHa, 'ha')} ha`;

/** The fields that have a name. */
export const namedFields = ({ fields }: InvoiceDoc) => (fields ?? []).filter(({ name }) => name?.trim());

/** Which of the table's columns show. */
type Shown = { qty: boolean; tax: boolean; columns: number };

export function lineTable(invoice: InvoiceDoc) {
  const { items, taxLabel } = invoice;
  const qty = items.some(hasQty);
  // Lines that share one percentage need no column for it; 20 and 0 together make two, and the
  // column shows.
  const tax = new Set(items.map(linePct)).size > 1;
  // Description and amount are the fixed two. The group headings span this number, so it must
  // change along with the columns.
  const shown = { qty, tax, columns: 2 + (qty ? 3 : 0) + (tax ? 1 : 0) };
  const head = html`<tr>
    <th>Description</th>
    ${
      qty &&
      html`<th class="qty">Qty</th>
        <th class="unit">Unit</th>
        <th class="rate">Rate</th>`
    }
    ${tax && html`<th class="vat">${!taxLabel || taxLabel === 'VAT' ? 'VAT' : 'Add.'}</th>`}
    <th class="amount">Amount</th>
  </tr>`;
  return html`<div class="lines">${printedTable(head, rowsHtml(invoice, shown))}</div>`;
}

/** The lines, by field where any names one. */
function rowsHtml(invoice: InvoiceDoc, shown: Shown): Html[] {
  const { items } = invoice;
  // The longest decimal part among the quantities: texts "2.5" and "10" give 1. The leading 0
  // keeps an invoice without lines from giving minus infinity.
  const decimals = Math.max(0, ...items.map((line) => (hasQty(line) ? decimalsOf(qtyText(line)) : 0)));
  const row = (line: Line) => lineRow(line, shown, decimals);
  const groups = groupBy(items, ({ field }) => (field?.trim() ? field : ''));
  const fields = namedFields(invoice);
  // The invoice's own fields come first, in their order, then names that only lines carry. The set
  // drops duplicates.
  const names = new Set([...fields.map(({ name }) => name), ...groups.keys()].filter(Boolean));
  if (![...names].some((name) => groups.has(name))) return items.map(row);
  // The empty name goes last, so lines without a field follow the named groups. Fields without
  // lines get no heading.
  return [...names, ''].flatMap((name) => {
    const lines = groups.get(name);
    if (!lines) return [];
    const size = area(fields.find((field) => field.name === name)?.areaHa);
    return [
      html`<tr class="group">
        <td colspan="${shown.columns}">${name ? [name, size].filter(Boolean).join(' — ') : 'Across holding'}</td>
      </tr>`,
      ...lines.map(row),
    ];
  });
}

const qtyText = ({ qty, unit }: Line) => fmtExactQty(qty ?? 0, unit);
const decimalsOf = (text: string) => text.split('.')[1]?.length ?? 0;

function lineRow(line: Line, shown: Shown, decimals: number) {
  const { description, detail, unit, rate, amount } = line;
  const measured = hasQty(line);
  return html`<tr>
    <td>${description}${detail?.trim() && html`<p>${detail}</p>`}</td>
    ${
      shown.qty &&
      html`<td class="qty">${measured && lined(qtyText(line), decimals)}</td>
        <td class="unit">${measured && unitLabel(unit)}</td>
        <td class="rate">${measured && isNumber(rate) && fmtRate(rate)}</td>`
    }
    ${shown.tax && html`<td class="vat">${perCent(linePct(line))}</td>`}
    <td class="amount">${fmtMoney(amount)}</td>
  </tr>`;
}

/** Decimals that aren't printed take their room all the same, so that the points stand in line. */
function lined(text: string, decimals: number) {
  // Can't fall below zero, since `decimals` is the maximum over these same texts; `repeat` would
  // throw on a negative count.
  const missing = decimals - decimalsOf(text);
  // With two decimals wanted, "10" gets ".00" and "2.5" gets "0".
  const unseen = (missing && !text.includes('.') ? '.' : '') + '0'.repeat(missing);
  return html`${text}${unseen && html`<s>${unseen}</s>`}`;
}

export function totals({ items, taxLabel, goods, vat, total }: InvoiceDoc) {
  // One entry for each percentage, highest first. On a taxed invoice the lines at 0% get their row
  // as well.
  const rates = [...groupBy(items, linePct)].sort(([a], [b]) => b - a);
  const taxed = vat > 0 || rates.some(([pct]) => pct > 0);
  const row = (label: string, sum: number) =>
    html`<tr>
      <td>${label}</td>
      <td>${fmtMoney(sum)}</td>
    </tr>`;
  return html`<table class="totals">
    ${
      taxed && [
        row('Subtotal', goods),
        ...rates.map(([pct, lines]) =>
          row(`${taxLabel || 'VAT'} (${perCent(pct)})`, sumOf(lines.map((line) => line.vat || 0))),
        ),
      ]
    }
    <tr class="due">
      <td>Total due</td>
      <td>${fmtMoney(total)}</td>
    </tr>
  </table>`;
}
