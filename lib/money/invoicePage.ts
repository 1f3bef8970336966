/*
 * Turns one `InvoiceDoc` into a whole HTML document for printing. `invoiceHtml` settles the style
 * and the tax number once, then puts together the header, customer and dates, fields, lines,
 * payment details, totals, notes and footer, and hands them to `paper`. Each part reads the same
 * invoice and leaves it unchanged. Optional texts mostly pass through `trim`, so that missing and
 * blank ones are treated alike. Money is printed as given, except the tax for each rate, which is
 * added up from the lines.
 */
import { todayIso } from '@/lib/base/days';
import { resolveDocumentStyle, type DocumentStyle } from '@/lib/base/documentStyle';
import { fmtDate, fmtExactQty, fmtMoney, fmtQty, fmtRange, fmtRate, unitLabel } from '@/lib/base/format';
import { groupBy } from '@/lib/base/groupBy';
import { html, type Html } from '@/lib/base/html';
import { sumOf } from '@/lib/base/money';
import { paper, paperTable } from '@/lib/base/paper';
import type { InvoiceLine } from '@/lib/store/money/invoices';
import { invoiceCss } from './invoiceCss';

type Text = string | null;

/** Where work was done. */
export type InvoiceField = { name: string; parcelRef?: Text; crop?: Text; areaHa?: number | null };

/** How the customer pays. */
export type InvoiceBank = { accountName?: Text; sortCode?: Text; accountNumber?: Text; terms?: Text };

/** An invoice as it is printed. A line that was stored before lines had a percentage lacks it. */
export type InvoiceDoc = {
  number: string;
  /** The day of issue; today where it is missing. */
  date?: Text;
  /** A day, or a number of days from then. */
  due?: Text;
  /**
   * Either of the two days is enough for the row "Work carried out".
   */
  workFrom?: Text;
  workTo?: Text;
  /**
   * A line belongs to a field when its `field` is exactly the same text as the name here.
   */
  fields?: readonly InvoiceField[] | null;
  tradingName?: Text;
  businessAddress?: Text;
  businessPhone?: Text;
  businessEmail?: Text;
  /** Of a flat-rate farm its certificate's number. */
  vatNumber?: Text;
  /** Pictures are data URLs. */
  logo?: Text;
  /**
   * Shows only with the template "band".
   */
  banner?: Text;
  template?: Text;
  colour?: Text;
  customerName?: Text;
  customerEmail?: Text;
  customerAddress?: Text;
  holdingNumber?: Text;
  /** "VAT", or what a flat-rate farm adds. */
  taxLabel?: Text;
  /**
   * `linePct` fills in for a missing percentage, so read it through that and not straight from the
   * line.
   */
  items: readonly (Omit<InvoiceLine, 'vatPct'> & { vatPct?: number })[];
  note?: Text;
  /**
   * The terms are printed with the notes, even where there is no account to pay into.
   */
  bank?: InvoiceBank | null;
  /** The sums are printed as they are given. */
  goods: number;
  /**
   * Isn't checked against the tax of the single lines, which the totals add up by rate.
   */
  vat: number;
  total: number;
};
type Line = InvoiceDoc['items'][number];

/**
 * Compared with `taxLabel` as exact text to choose the words before the tax number, so a label
 * spelt otherwise would print "VAT" there.
 */
export const FLAT_RATE_ADDITION = 'Flat rate addition';

/** The last line of each invoice says who sent it. */
const WEBSITE = process.env.EXPO_PUBLIC_WEBSITE ?? 'tavrel.example';

/**
 * Gives an empty string for null, so the result serves both as the text and as the test for
 * whether there is one.
 */
const trim = (text?: Text) => (text ?? '').trim();
/**
 * `Number.isFinite` turns away NaN, infinities and numbers held as text, as well as null.
 */
const isNumber = (value: unknown): value is number => Number.isFinite(value);
/**
 * Also drops a 0 or any other falsy piece; the pieces passed in here are texts or false.
 */
const present = <Piece>(pieces: readonly (Piece | '' | false | null | undefined)[]) =>
  pieces.filter(Boolean) as Piece[];

/** Texts of several lines keep them. */
const broken = (text: string) => text.split('\n').map((line, i) => html`${i > 0 && html`<br />`}${line}`);

/** A line's tax in per cent. */
function linePct({ vatPct, vat, amount }: Line) {
  // A given 0 must end here: it is a real rate, not a missing one.
  if (isNumber(vatPct)) return vatPct;
  // For older lines, rounded to a tenth: 7.5 of tax on 60 is 0.125, times 1000 is 125, over 10 is
  // 12.5.
  return amount > 0 && vat > 0 ? Math.round((vat / amount) * 1000) / 10 : 0;
}

/**
 * Tests for a number and not for truth, so that a quantity of 0 is still printed.
 */
const hasQty = ({ qty }: Line) => isNumber(qty);
const perCent = (pct: number) => `${Number(pct.toFixed(2))}%`;

/** One invoice as an A4 document of as many sheets as it needs. */
export function invoiceHtml(invoice: InvoiceDoc) {
  // The style sheet and the header both work from this one result, so the template's class and its
  // rules belong together.
  const style = resolveDocumentStyle(invoice.template, invoice.colour);
  // Empty without a VAT number, so that neither the header nor the footer prints a bare label.
  const taxNumber =
    trim(invoice.vatNumber) &&
    `${invoice.taxLabel === FLAT_RATE_ADDITION ? 'Flat rate certificate no.' : 'VAT'} ${trim(invoice.vatNumber)}`;
  // The note comes first, then the terms on a line of their own; if both are blank the whole block
  // is left out.
  const notes = present([trim(invoice.note), trim(invoice.bank?.terms)]).join('\n');
  const footer = present([trim(invoice.tradingName), taxNumber]).join(' · ');
  return paper({
    title: `Invoice ${invoice.number}`,
    bleeds: true,
    css: invoiceCss(style),
    body: html`${header(invoice, style, taxNumber)}
      <main>
        <div class="sides">${billTo(invoice)} ${dates(invoice)}</div>
        ${fieldsWorked(invoice)} ${lineTable(invoice)}
        <div class="sides whole">${howToPay(invoice)} ${totals(invoice)}</div>
        ${
          notes &&
          html`<div class="notes whole">
            <b class="label">Notes & payment terms</b>
            <p>${broken(notes)}</p>
          </div>`
        }
        <footer class="whole">
          ${footer && html`<b>${footer}</b>`}
          <p>Sent with Tavrel · ${WEBSITE}</p>
        </footer>
      </main>`,
  });
}

/**
 * Pictures that aren't embedded as data URLs are left out, so printing never has to fetch one.
 */
const isPicture = (address?: Text): address is string => !!address?.startsWith('data:image/');

function header(invoice: InvoiceDoc, { template }: DocumentStyle, taxNumber: string) {
  const contact = present([trim(invoice.businessPhone), trim(invoice.businessEmail)]).join(' · ');
  // Up to three paragraphs, of which the address may itself run over several lines; `broken` keeps
  // those.
  const lines = present([trim(invoice.businessAddress), contact, taxNumber]);
  return html`<header class="${template}">
    ${
      // A picture of its own, since print services leave out those in the ground.
      template === 'band' && isPicture(invoice.banner) && html`<img class="banner" src="${invoice.banner}" /><i></i>`
    }
    <div class="brand">
      ${isPicture(invoice.logo) && html`<div class="badge"><img src="${invoice.logo}" /></div>`}
      <div>
        ${trim(invoice.tradingName) && html`<h1>${trim(invoice.tradingName)}</h1>`}
        ${lines.map((line) => html`<p>${broken(line)}</p>`)}
      </div>
    </div>
    <div class="number"><b class="label">Invoice</b>${invoice.number}</div>
  </header>`;
}

function billTo({ customerName, customerAddress, holdingNumber, customerEmail }: InvoiceDoc) {
  return html`<div class="to">
    <b class="label">Bill to</b>
    <b>${trim(customerName)}</b>
    ${trim(customerAddress) && html`<p>${broken(trim(customerAddress))}</p>`}
    ${trim(holdingNumber) && html`<p>Holding no. <code>${trim(holdingNumber)}</code></p>`}
    ${trim(customerEmail) && html`<p>${trim(customerEmail)}</p>`}
  </div>`;
}

function dates({ date, due, workFrom, workTo }: InvoiceDoc) {
  // Keeps the day of a full timestamp: "2026-06-10T09:00:00.000Z" becomes "2026-06-10". An empty
  // date falls back to today, just as a missing one does.
  const issued = date?.slice(0, 10) || todayIso();
  // `due` is formatted with the day of issue beside it, because it may be a number of days from
  // then. Rows with an empty value are skipped below.
  const rows = [
    ['Issued', fmtDate(issued)],
    ['Due', due ? fmtDate(due, issued) : ''],
    ['Work carried out', workFrom || workTo ? fmtRange(workFrom, workTo) : ''],
  ];
  return html`<table class="dates">
    ${rows.map(
      ([label, value]) =>
        value &&
        html`<tr>
          <td><b class="label">${label}</b></td>
          <td>${value}</td>
        </tr>`,
    )}
  </table>`;
}

/**
 * An area of 0 counts as unknown and gives false, which `present` drops.
 */
const area = (areaHa?: number | null) => !!areaHa && `${fmtQty(areaHa, 'ha')} ha`;

/** Those that have a name. */
const namedFields = ({ fields }: InvoiceDoc) => (fields ?? []).filter(({ name }) => trim(name));

function fieldsWorked(invoice: InvoiceDoc) {
  // Fields without a name are passed over, even if they have a parcel or a crop.
  const fields = namedFields(invoice);
  return (
    fields.length > 0 &&
    html`<div class="fields">
      <b class="label">${fields.length > 1 ? 'Fields' : 'Field'}</b>
      ${fields.map(
        ({ name, parcelRef, crop, areaHa }) =>
          html`<p>
            ${trim(parcelRef) && html`<code>${trim(parcelRef)}</code> `}
            ${present([name, trim(crop), area(areaHa)]).join(' · ')}
          </p>`,
      )}
    </div>`
  );
}

/** Which of the table's columns show. */
type Shown = { qty: boolean; tax: boolean; columns: number };

function lineTable(invoice: InvoiceDoc) {
  const { items, taxLabel } = invoice;
  const qty = items.some(hasQty);
  // Counts different percentages, not lines: three lines at 20 make one and hide the column, while
  // 20 and 5 make two and show it.
  const tax = new Set(items.map(linePct)).size > 1;
  // Between 2 and 6. It is the `colspan` of the group headings, so a column added to the head and
  // to `lineRow` has to be counted here too.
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
  return html`<div class="lines">${paperTable(head, rowsHtml(invoice, shown))}</div>`;
}

/** The lines, by field where any names one. */
function rowsHtml(invoice: InvoiceDoc, shown: Shown): Html[] {
  const { items } = invoice;
  // Taken over all groups together, so that the points line up down the whole table. Lines without
  // a quantity count as 0, and the first 0 covers an invoice with no lines.
  const decimals = Math.max(0, ...items.map((line) => (hasQty(line) ? decimalsOf(qtyText(line)) : 0)));
  const row = (line: Line) => lineRow(line, shown, decimals);
  // The name is kept untrimmed as the key, because it is looked up below among field names that
  // aren't trimmed either. Missing and blank names share the key ''.
  const groups = groupBy(items, ({ field }) => (trim(field) ? field! : ''));
  // No lines at all, or none that names a field: plain rows, with no "Across holding" above them.
  if (groups.size === 0 || (groups.size === 1 && groups.has(''))) return items.map(row);
  const fields = namedFields(invoice);
  // Listed fields set the order of the groups. Names found only on lines follow, so that no line
  // is lost when its field isn't listed.
  const names = new Set([...fields.map(({ name }) => name), ...groups.keys()]);
  // Taken out here and put back at the end of the list, so that lines without a field come last
  // wherever they stood.
  names.delete('');
  return [...names, ''].flatMap((name) => {
    const lines = groups.get(name);
    if (!lines) return [];
    // Not found for a name that only lines carry; the title is then the name without an area.
    const of = fields.find((field) => field.name === name);
    const title = name ? present([name, area(of?.areaHa)]).join(' — ') : 'Across holding';
    return [
      html`<tr class="group">
        <td colspan="${shown.columns}">${title}</td>
      </tr>`,
      ...lines.map(row),
    ];
  });
}

/**
 * The 0 satisfies the type; both callers test `hasQty` first, so a missing quantity isn't printed
 * as nought.
 */
const qtyText = ({ qty, unit }: Line) => fmtExactQty(qty ?? 0, unit);
const decimalsOf = (text: string) => text.split('.')[1]?.length ?? 0;

function lineRow(line: Line, shown: Shown, decimals: number) {
  const { description, detail, unit, rate, amount } = line;
  // A line without a quantity keeps its three cells but leaves them empty, so the amount stays in
  // its column.
  const measured = hasQty(line);
  return html`<tr>
    <td>${description}${trim(detail) && html`<p>${trim(detail)}</p>`}</td>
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
  // Never negative, because the widest of these texts set `decimals`; a negative count would make
  // `repeat` throw.
  const missing = decimals - decimalsOf(text);
  // For three decimals, "4" gets ".000" and "4.25" gets "0"; a text already at full width gets
  // nothing.
  const unseen = (missing && !text.includes('.') ? '.' : '') + '0'.repeat(missing);
  return html`${text}${unseen && html`<s>${unseen}</s>`}`;
}

function howToPay({ bank, number }: InvoiceDoc) {
  const accountNumber = trim(bank?.accountNumber);
  const sortCode = trim(bank?.sortCode);
  // An empty element still takes the first of the two sides, beside the totals.
  if (!accountNumber && !sortCode) return html`<span></span>`;
  // Six digits are printed in pairs however they were typed: "12 34 56" becomes "12-34-56". Any
  // other count is printed as entered.
  const digits = sortCode.replace(/\D/g, '');
  // The order matters below: every row but the first is set as code. The invoice number serves as
  // the payment reference.
  const rows = [
    ['Account name', trim(bank?.accountName)],
    ['Sort code', digits.length === 6 ? digits.replace(/(..)(..)(..)/, '$1-$2-$3') : sortCode],
    ['Account number', accountNumber],
    ['Reference', number],
  ];
  return html`<div class="pay">
    <b class="label">How to pay</b>
    <table>
      ${rows.map(
        ([label, value], i) =>
          value &&
          html`<tr>
            <td>${label}</td>
            <td>${i ? html`<code>${value}</code>` : value}</td>
          </tr>`,
      )}
    </table>
  </div>`;
}

function totals({ items, taxLabel, goods, vat, total }: InvoiceDoc) {
  // Lines with the same percentage share one row, the highest rate first.
  const rates = [...groupBy(items, linePct)].sort(([a], [b]) => b - a);
  // Without any tax the table is just "Total due"; one taxed line is enough to bring the subtotal
  // and a row for each rate, 0% included.
  const taxes = vat > 0 || rates.some(([pct]) => pct > 0);
  const row = (label: string, sum: number) =>
    html`<tr>
      <td>${label}</td>
      <td>${fmtMoney(sum)}</td>
    </tr>`;
  return html`<table class="totals">
    ${
      taxes && [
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
