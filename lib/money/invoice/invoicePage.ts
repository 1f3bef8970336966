/*
 * Builds the HTML of a printed invoice from an `InvoiceDoc`, without storing or changing anything.
 * `invoiceHtml` settles the style, the tax number and the notes once, then puts together the
 * blocks that the smaller functions return. Optional texts go through `trim`, so missing, null and
 * blank ones are alike, and a block with nothing to say gives a falsy value in place of markup.
 * The sums and the invoice number are taken as they come.
 */
import { todayIso } from '@/lib/base/days';
import { resolveDocumentStyle, type DocumentStyle } from '@/lib/base/documentStyle';
import { fmtDate, fmtRange } from '@/lib/base/format';
import { html, type Piece } from '@/lib/base/html';
import { printout } from '@/lib/base/printout';
import { WEBSITE } from '@/lib/base/website';
import type { InvoiceLine } from '@/lib/store/money/invoices';
import { invoiceCss } from './invoiceCss';
import { TAX } from './invoiceLines';
import { area, lineTable, namedFields, totals } from './invoiceTable';

type Text = string | null;

/** Where work was done. */
export type InvoiceField = { name: string; parcelRef?: Text; crop?: Text; areaHa?: number | null };

/** How the customer pays. */
export type InvoiceBank = { accountName?: Text; sortCode?: Text; accountNumber?: Text; terms?: Text };

/** An invoice as it is printed. A line that was stored before lines had a percentage lacks it. */
export type InvoiceDoc = {
  /**
   * Also the payment reference and part of the document's title.
   */
  number: string;
  /** The day of issue; today where it is missing. */
  date?: Text;
  /** A day, or a number of days from then. */
  due?: Text;
  /**
   * Either end of the period is enough for the row to be printed.
   */
  workFrom?: Text;
  workTo?: Text;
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
   * Printed only with the template "band", and only if it is a picture in itself.
   */
  banner?: Text;
  template?: Text;
  colour?: Text;
  customerName?: Text;
  customerEmail?: Text;
  customerAddress?: Text;
  /**
   * The customer's, as it is printed under "Bill to".
   */
  holdingNumber?: Text;
  /** "VAT", or what a flat-rate farm adds. */
  taxLabel?: Text;
  items: readonly (Omit<InvoiceLine, 'vatPct'> & { vatPct?: number })[];
  /**
   * Printed under one heading with the bank's `terms`, the note first.
   */
  note?: Text;
  /**
   * Without a sort code or an account number there is no "How to pay", but the terms are still
   * printed with the notes.
   */
  bank?: InvoiceBank | null;
  /** The sums are printed as they are given. */
  goods: number;
  vat: number;
  total: number;
};

/**
 * Gives '' for a missing or blank text, which the `&&` and `filter(Boolean)` below rely on to
 * leave it out.
 */
const trim = (text?: Text) => (text ?? '').trim();

/** Texts of several lines keep them. */
const broken = (text: string) => text.split('\n').map((line, i) => html`${i > 0 && html`<br />`}${line}`);

const label = (text: string) => html`<b class="label">${text}</b>`;
/**
 * An empty text stays empty and gets no tags; otherwise `known` would take it for a value and
 * print a row for it.
 */
const code = (text: string) => text && html`<code>${text}</code>`;

/** A row for each of these that is known. */
const known = (rows: readonly (readonly [label: Piece, value: Piece])[]) =>
  html`<table>
    ${rows.map(
      ([label, value]) =>
        value &&
        html`<tr>
          <td>${label}</td>
          <td>${value}</td>
        </tr>`,
    )}
  </table>`;

/** One invoice as an A4 document of as many sheets as it needs. */
export function invoiceHtml(invoice: InvoiceDoc) {
  const style = resolveDocumentStyle(invoice.template, invoice.colour);
  // Stays '' without a number, so that no bare "VAT" is printed. The tax label decides the
  // wording: with the flat rate's label, "12" becomes "Flat rate certificate no. 12", with any
  // other "VAT 12".
  const taxNumber =
    trim(invoice.vatNumber) &&
    `${invoice.taxLabel === TAX.flat.label ? 'Flat rate certificate no.' : 'VAT'} ${trim(invoice.vatNumber)}`;
  // Joined by a line break because the body splits the text at each one: a note of two lines and
  // terms of one make three paragraphs. With neither, this is '' and the whole block is left out.
  const notes = [trim(invoice.note), trim(invoice.bank?.terms)].filter(Boolean).join('\n');
  const footer = [trim(invoice.tradingName), taxNumber].filter(Boolean).join(' · ');
  return printout({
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
            ${label('Notes & payment terms')} ${notes.split('\n').map((line) => html`<p>${line}</p>`)}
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
 * Only pictures that are carried in the address itself pass, so an https address is left out and
 * the page has nothing to fetch for it.
 */
const isPicture = (address?: Text): address is string => !!address?.startsWith('data:image/');

function header(invoice: InvoiceDoc, { template }: DocumentStyle, taxNumber: string) {
  // The dot is there only when both phone and email are known.
  const contact = [trim(invoice.businessPhone), trim(invoice.businessEmail)].filter(Boolean).join(' · ');
  const lines = [trim(invoice.businessAddress), contact, taxNumber].filter(Boolean);
  return html`<header class="${template}">
    ${
      // A picture of its own, since print services leave out those in the ground.
      template === 'band' && isPicture(invoice.banner) && html`<img src="${invoice.banner}" /><i></i>`
    }
    <div class="brand">
      ${isPicture(invoice.logo) && html`<div class="badge"><img src="${invoice.logo}" /></div>`}
      <div>
        ${trim(invoice.tradingName) && html`<h1>${trim(invoice.tradingName)}</h1>`}
        ${lines.map((line) => html`<p>${broken(line)}</p>`)}
      </div>
    </div>
    <div class="number">${label('Invoice')}${invoice.number}</div>
  </header>`;
}

/**
 * The name keeps its place even when it is empty; the other rows are left out.
 */
function billTo({ customerName, customerAddress, holdingNumber, customerEmail }: InvoiceDoc) {
  return html`<div class="to">
    ${label('Bill to')}
    <b>${trim(customerName)}</b>
    ${trim(customerAddress) && html`<p>${broken(trim(customerAddress))}</p>`}
    ${trim(holdingNumber) && html`<p>Holding no. <code>${trim(holdingNumber)}</code></p>`}
    ${trim(customerEmail) && html`<p>${trim(customerEmail)}</p>`}
  </div>`;
}

function dates({ date, due, workFrom, workTo }: InvoiceDoc) {
  // Cuts a time off the day, as "2026-09-01T08:30" becomes "2026-09-01". An empty date counts as
  // missing too. `due` is worked out from this day: "30 days" after 2026-09-01 is 1 October.
  const issued = date?.slice(0, 10) || todayIso();
  return html`<div class="dates">
    ${known([
      [label('Issued'), fmtDate(issued)],
      [label('Due'), due ? fmtDate(due, issued) : ''],
      [label('Work carried out'), workFrom || workTo ? fmtRange(workFrom, workTo) : ''],
    ])}
  </div>`;
}

function fieldsWorked(invoice: InvoiceDoc) {
  // Fields without a name are gone from here on, so they don't count towards the plural heading,
  // and without any named field there is no block.
  const fields = namedFields(invoice);
  return (
    fields.length > 0 &&
    html`<div class="fields">
      ${label(fields.length > 1 ? 'Fields' : 'Field')}
      ${fields.map(
        ({ name, parcelRef, crop, areaHa }) =>
          html`<p>
            ${trim(parcelRef) && html`<code>${trim(parcelRef)}</code> `}
            ${[name, trim(crop), area(areaHa)].filter(Boolean).join(' · ')}
          </p>`,
      )}
    </div>`
  );
}

function howToPay({ bank, number }: InvoiceDoc) {
  const accountNumber = trim(bank?.accountNumber);
  const sortCode = trim(bank?.sortCode);
  // One of the two is enough; an account name alone isn't.
  if (!accountNumber && !sortCode) return null;
  // Six digits are printed in pairs whatever stood between them, so "11 22 33" becomes "11-22-33".
  // With any other count the text is printed as it was typed, so that a slip stays visible and no
  // digit is lost.
  const digits = sortCode.replace(/\D/g, '');
  return html`<div class="pay">
    ${label('How to pay')}
    ${known([
      ['Account name', trim(bank?.accountName)],
      ['Sort code', code(digits.length === 6 ? digits.replace(/(..)(..)(..)/, '$1-$2-$3') : sortCode)],
      ['Account number', code(accountNumber)],
      ['Reference', code(number)],
    ])}
  </div>`;
}
