/*
 * Carries an invoice between its three shapes: a sent record or an assistant's draft becomes
 * wizard answers, and finished answers become the invoice that goes out. Both ways in start from
 * `newInvoice`, so whatever the source doesn't supply keeps its default. On the way out,
 * `whatInvoiceLacks` tells what still stands in the way, `invoiceSummary` gives the farmer the
 * figures to check, and `invoiceToSend` assembles the document with its bookkeeping details. The
 * sums come ready-made from `soFar`; none is worked out here.
 */
import { fmtDate, fmtMoney, toIsoDay } from '@/lib/base/format';
import { asTyped, readObject } from '@/lib/base/json';
import { shortDay, weekday } from '@/lib/base/when';
import { inCategory } from '@/lib/money/categories';
import { id } from '@/lib/store/ids';
import type { BusinessDetails } from '@/lib/store/money/business';
import { invoiceJob, invoiceLines, type InvoiceLine, type InvoiceRecord } from '@/lib/store/money/invoices';
import type { VatScheme } from '@/lib/store/money/vatAndYearEnd';
import { invoiceJobOf, newInvoice, type InvoiceAnswers, type InvoiceSoFar } from './invoiceForm';
import { lineFromSent, TAX } from './invoiceLines';
import type { InvoiceDoc } from './invoicePage';
import { jobsToRetax } from './invoiceRates';
import type { OutgoingInvoice } from './invoiceSending';
import { letterhead } from './letterhead';

/** An invoice as it stands in the wizard. */
type Made = { answers: InvoiceAnswers; soFar: InvoiceSoFar; scheme: VatScheme };

/** A new invoice that begins as one sent before; the work's days, its books and its number are its own. */
export function copyOf(sent: InvoiceRecord): InvoiceAnswers {
  // The place of work comes from the job kept with the invoice, while name, recipient and note are
  // on the record itself.
  const { customerAddress, holdingNumber, fields = [] } = invoiceJob(sent);
  const blank = newInvoice();
  const lines = invoiceLines(sent).map(lineFromSent);
  // With a name the customer is filled in as a known one; without it, email and address are
  // carried over as loose answers.
  const name = sent.customerName?.trim() ?? '';
  return {
    ...blank,
    name,
    ...(name
      ? { known: { name, email: sent.recipient, address: customerAddress, holdingNumber } }
      : { email: sent.recipient, address: customerAddress }),
    lines: lines.length ? lines : blank.lines,
    note: sent.note ?? '',
    jobOpen: fields.length > 0,
    fields: fields.map(({ name, parcelRef = '', crop = '', areaHa }) => ({
      name,
      parcelRef,
      crop,
      hectares: areaHa ? String(areaHa) : '',
    })),
  };
}

type Draft = Record<'customerName' | 'customerEmail' | 'note' | 'lines', unknown>;

/** What the assistant drafted, out of the screen's address; what can't be read of it is left out. */
export function draftedInvoice(draft?: string): InvoiceAnswers {
  // The type argument promises only the names of the keys. Their values stay unknown, so each is
  // checked or converted before use.
  const { customerName, customerEmail, note, lines } = readObject<Draft>(draft);
  const blank = newInvoice();
  // Anything but an array counts as no lines, and an entry that is null or lacks a description is
  // dropped. A percentage that can't be read becomes 0: `Number(undefined)` is NaN, and `|| 0`
  // replaces it.
  const drafted = (Array.isArray(lines) ? lines : []).flatMap((line: Partial<InvoiceLine> | null) =>
    asTyped(line?.description)
      ? lineFromSent({
          description: asTyped(line?.description),
          detail: asTyped(line?.detail),
          amount: line?.amount,
          vatPct: Number(line?.vatPct) || 0,
          qty: line?.qty,
          unit: asTyped(line?.unit),
          rate: line?.rate,
        })
      : [],
  );
  return {
    ...blank,
    name: asTyped(customerName),
    email: asTyped(customerEmail) || undefined,
    note: asTyped(note),
    lines: drafted.length ? drafted : blank.lines,
  };
}

/** What keeps an invoice from being viewed or sent. */
export function whatInvoiceLacks({ answers, soFar, scheme }: Made) {
  // Gives the first thing lacking, in the order checked, or null when nothing is.
  const { customer, items, lineLack } = soFar;
  if (!customer.email || !customer.name || !items.length)
    return "Who it's to, their name, and at least one line. The name goes on the invoice — an invoice addressed to nobody is no use to their bookkeeper.";
  // Null means that the question wasn't answered. A plain no passes, and so does any answer under
  // the other schemes.
  if (scheme === 'flat' && customer.vatRegistered === null)
    return `Is ${customer.name} VAT registered? Tap yes or no under their email — the 4% can only go on if they are.`;
  if (lineLack) return lineLack;
  // Blank days are allowed, since `trim` leaves nothing to test; a day with text in it has to be
  // readable by `toIsoDay`.
  const unread = [answers.workFrom, answers.workTo].some((day) => day.trim() && !toIsoDay(day));
  return unread ? 'The work dates want to be like 12/08/2026 — or leave them empty.' : null;
}

/** The invoice as it goes out under that number on that day. */
export function invoiceToSend(
  { answers, soFar, scheme }: Made,
  business: BusinessDetails,
  number: string,
  date: string,
): OutgoingInvoice {
  const { customer, items, goods, vat, total, books } = soFar;
  // Used twice below: spread into the document, and kept beside it as `job`. The document's later
  // keys win over any of the same name in the job, so their order matters.
  const job = invoiceJobOf(answers, customer, date, business.payDays);
  return {
    id: id(),
    doc: {
      ...job,
      number,
      date,
      ...letterhead(business, scheme),
      customerName: customer.name,
      customerEmail: customer.email,
      items,
      note: answers.note.trim(),
      goods,
      vat,
      total,
    },
    job,
    category: books.category || null,
    enterprise: books.enterprise,
    holdingNumber: customer.holdingNumber,
    vatRegistered: scheme === 'flat' ? customer.vatRegistered : null,
    retaxed: soFar.taxed ? jobsToRetax(answers.lines) : [],
  };
}

type Rows = (readonly [label: string, value: string | number | null | undefined])[];

/** What the farmer checks before an invoice of that day goes. */
export function invoiceSummary({ answers, soFar, scheme }: Made, today: string, payDays?: string): Rows {
  const { customer, items, taxed, vat, total, books } = soFar;
  // Due is reckoned by the same call as in `invoiceToSend`, so the same day and pay days give the
  // farmer the date that gets printed.
  const { due } = invoiceJobOf(answers, customer, today, payDays);
  // Without a category the row still says something: "a sale", followed by the enterprise if there
  // is one.
  const category = books.category ? inCategory(books.category).label : 'a sale';
  return [
    ['To', customer.name],
    ['Email', customer.email],
    ['Lines', items.length || null],
    [TAX[scheme].label, taxed && items.length ? fmtMoney(vat) : null],
    ['Total', total > 0 ? fmtMoney(total) : null],
    ['Due', due && `${weekday(due)} ${shortDay(due)}`],
    ['In the books as', [category, books.enterprise].filter(Boolean).join(' · ')],
  ];
}

/** An invoice that may have gone, as the farmer knows it again. */
export const keptSummary = ({ number, date, customerName, customerEmail, total }: InvoiceDoc): Rows => [
  ['Invoice', number],
  ['To', customerName],
  ['Email', customerEmail],
  ['Total', fmtMoney(total)],
  ['Made on', fmtDate(date)],
];
