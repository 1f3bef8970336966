/*
 * Lays out the costings as pages to print. costingsHtml puts the title, six key figures, the milk,
 * the costs, the herd and the notes into one body and hands it with the styles to printout. The
 * section functions take the whole costings and pick out what they need. The figures come worked
 * out already, except the total row of the costs, which is added up here.
 */
import { todayIso } from '@/lib/base/days';
import { html, type Html, type Piece } from '@/lib/base/html';
import { sumOf, wholePence } from '@/lib/base/money';
import { printedTable, printout } from '@/lib/base/printout';
import { dayAndYear, monthAndYear } from '@/lib/base/when';
import { headRow, words } from '@/lib/records/sheet';
import type { DairyCostings } from './costings';
import { litresText, pence, plain, pounds } from './words';

/**
 * The class names are those set in the markup below. The whole class keeps a block from being
 * split between two pages, and the text class sets a column to the left, where cells after a row's
 * first otherwise go to the right.
 */
const CSS = `body { font: 10pt -apple-system, 'Segoe UI', Roboto, Helvetica, Arial, sans-serif; color: #111 }
h1 { font-size: 18pt; margin: 0 0 1mm }
h2 { font-size: 12pt; margin: 6mm 0 2mm; break-after: avoid }
p { margin: 0 }
.quiet { font-size: 8.5pt; color: #5a5d55 }
.keys { display: flex; flex-wrap: wrap; gap: 3mm; margin-top: 5mm }
.keys div { flex: 1 0 30%; border: 0.6pt solid #c9cbc4; border-radius: 2mm; padding: 2.5mm 3mm; break-inside: avoid }
.keys b { display: block; font-size: 15pt }
table { width: 100%; border-collapse: collapse; margin-bottom: 2mm }
th, td { border-bottom: 0.4pt solid #c9cbc4; padding: 1.3mm 1.5mm; text-align: right; vertical-align: top }
th { font-size: 8pt; color: #5a5d55 }
th:first-child, td:first-child, .text { text-align: left }
.sum td { font-weight: bold; border-top: 0.8pt solid #111 }
.tag { font-size: 7.5pt; color: #5a5d55; border: 0.4pt solid #c9cbc4; border-radius: 1mm; padding: 0 1mm }
td.month { white-space: nowrap }
.long { overflow-wrap: anywhere }
ul { margin: 0; padding-left: 5mm }
li { margin-bottom: 1mm }
.whole { break-inside: avoid }
.end { margin-top: 6mm; border-top: 0.4pt solid #c9cbc4; padding-top: 2mm }`;

const CLOSING: Html = {
  markup:
    "Every figure is the sum of the farm's own records in Tavrel: milk statements, bills, receipts, wages and the cattle register.",
};

/** The costings as pages to print, for the adviser. */
export function costingsHtml(pack: DairyCostings, today = todayIso()) {
  const { farm, from, to, days, costsFrom, milk, key, notes } = pack;
  const title = `Dairy costings — ${farm}`;
  const about = `${dayAndYear(from)} to ${dayAndYear(to)} (${days} days) · costs from ${costsFrom} · made ${dayAndYear(today)} by Tavrel`;
  const keys = [
    [pence(milk.ppl), 'Milk price, per litre'],
    [litresText(milk.litres), 'Litres sold'],
    [plain(key.litresPerCowPerDay), 'Litres per cow per day'],
    [pence(key.feedPpl), 'Purchased feed per litre'],
    [pence(key.mopfPpl), 'Margin over purchased feed, per litre'],
    [pounds(key.mopf), 'Margin over purchased feed'],
  ];
  return printout({
    title,
    margin: 14,
    css: CSS,
    body: html`
      <h1>${words(title)}</h1>
      <p class="quiet">${words(about)}</p>
      <div class="keys">
        ${keys.map(([value, label]) => html`<div><b>${value}</b><span class="quiet">${label}</span></div>`)}
      </div>
      <h2>Milk</h2>
      ${milkSection(pack)}
      <h2>Costs</h2>
      ${costsSection(pack)}
      <div class="whole">
        <h2>Herd and land</h2>
        ${herdSection(pack)}
      </div>
      ${
        notes.length > 0 &&
        html`<div class="whole">
          <h2>Read with this</h2>
          <ul>
            ${notes.map((note) => html`<li>${words(note)}</li>`)}
          </ul>
        </div>`
      }
      <p class="quiet end">${CLOSING}</p>
    `,
  });
}

/**
 * The kind becomes the class of the table row, such as 'sum' for a total.
 */
const row = (cells: readonly Piece[], kind = '') =>
  html`<tr class="${kind}">
    ${cells.map((cell) => html`<td>${cell}</td>`)}
  </tr>`;

const MILK_HEAD = html`<tr>
  <th>Month</th>
  <th class="text">Buyer</th>
  <th>Litres</th>
  <th>Value</th>
  <th>ppl</th>
  <th>Fat %</th>
  <th>Protein %</th>
  <th>SCC '000</th>
</tr>`;

function milkSection({ milk }: DairyCostings) {
  // Without statements there are no months and no litres to put in a table, so the one figure is
  // the milk income that buildCostings took from the books.
  if (milk.fromBooksOnly)
    return html`<p>${`Milk income ${pounds(milk.value)} (from the books; no statements in this period).`}</p>`;
  // One shape for a statement's row and for the period's total: a statement's value may be null,
  // the total's is a number.
  type Figures = Pick<DairyCostings['milk'], 'litres' | 'ppl' | 'butterfat' | 'protein' | 'scc'> & {
    value: number | null;
  };
  const line = (month: string, buyer: string | null, figures: Figures, kind?: string) =>
    html`<tr class="${kind}">
      <td class="month">${month}</td>
      <td class="text">${words(buyer ?? '')}</td>
      ${[
        litresText(figures.litres),
        pounds(figures.value),
        pence(figures.ppl),
        plain(figures.butterfat),
        plain(figures.protein),
        plain(figures.scc),
      ].map((cell) => html`<td>${cell}</td>`)}
    </tr>`;
  // A row for each statement, so two buyers in one month give two rows.
  const months = milk.byMonth.map((figures) => line(monthAndYear(figures.month), figures.buyer, figures));
  const levies = `Levies, haulage and other charges taken off the statements: ${pounds(milk.deductions)}`;
  // The words in brackets appear only where the costs bear the full deductions; where another
  // enterprise bears part of them, the costs below don't hold this sum.
  const under = `${levies}${milk.areLeviesInCosts ? ' (in the costs below)' : ''}. Bactoscan, litre-weighted: ${plain(milk.bactoscan)}.`;
  // The milk itself gives the last row its figures. Its value takes in statements without litres,
  // its ppl doesn't: £4,000 for 10,000 litres and £500 with no litres show as £4,500 and 40 ppl.
  return html`${printedTable(MILK_HEAD, [...months, line('Period', '', milk, 'sum')])}
    <p class="quiet">${under}</p>`;
}

function costsSection({ costs, milk: { litres }, herd: { cows }, key }: DairyCostings) {
  const total = sumOf(costs.map(({ amount }) => amount));
  // Headings at 0 are left out; one below 0 stays, so the rows shown still add up to the total.
  const spent = costs
    .filter(({ amount }) => amount !== 0)
    .map(({ label, amount, ppl, perCow, variable }) =>
      row([
        html`${label} ${!variable && html`<span class="tag">overhead</span>`}`,
        pounds(amount),
        pence(ppl),
        pounds(perCow),
      ]),
    );
  // Spans the four columns of the table's head; the total row follows it all the same.
  const nothing = html`<tr>
    <td colspan="4">No costs in the books for this period.</td>
  </tr>`;
  // Worked out from the total, not by adding the rounded rows: with 100 cows, two headings of £140
  // are £1 a cow each, but their total of £280 is £3. Without litres or cows the cell's figure is
  // null.
  const sum = [
    'Total',
    pounds(total),
    pence(litres && wholePence((total * 100) / litres)),
    pounds(cows ? Math.round(total / cows) : null),
  ];
  const margin = `margin over variable costs ${pounds(key.marginOverVariable)}`;
  const under = `Variable costs per litre ${pence(key.variablePpl)} · ${margin}.`;
  return html`${printedTable(headRow(['Heading', '£', 'Per litre', 'Per cow']), [
      ...(spent.length ? spent : [nothing]),
      row(sum, 'sum'),
    ])}
    <p class="quiet">${under}</p>`;
}

/**
 * Has no head row, so the table is written out here; costingsHtml keeps it on one page with its
 * heading.
 */
const herdSection = ({ herd, forageHa, key }: DairyCostings) =>
  html`<table>
    <tbody>
      ${[
        ['Dairy cows on the farm now', herd.cows],
        ['Dairy youngstock and heifers now', herd.youngstock],
        ['Calvings in the period', herd.calvings],
        ['Deaths in the period', herd.deaths],
        ['Sold or moved off in the period', herd.sold],
        ['Forage area', forageHa === null ? '—' : `${forageHa} ha`],
        ['Cows per forage hectare', plain(key.cowsPerHa)],
      ].map((cells) => row(cells))}
    </tbody>
  </table>`;
