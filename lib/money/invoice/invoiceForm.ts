import { addDays } from '@/lib/base/days';
import { toIsoDay } from '@/lib/base/format';
import { readAmount } from '@/lib/base/readNumber';
import type { Words } from '@/lib/device/dialogs';
import type { IncomeCategory } from '@/lib/money/categories';
import { findCustomer, type CustomerRecord } from '@/lib/store/money/customers';
import type { InvoiceJob, InvoiceRecord } from '@/lib/store/money/invoices';
import type { VatScheme } from '@/lib/store/money/vatAndYearEnd';
import { guessInvoiceBooks } from './invoiceGuess';
import {
  blankLine,
  carriesTax,
  defaultPct,
  invoiceSums,
  isUntouched,
  pctUnder,
  whatLineLacks,
  type InvoiceLineDraft,
} from './invoiceLines';
import { NO_RATES, type RatePicking } from './invoiceRates';

/** Where the work was done, as typed. */
export type FieldDraft = Record<'name' | 'parcelRef' | 'crop' | 'hectares', string>;

/** Someone invoiced before: a remembered customer, or whom a copied invoice was for. What it doesn't say is looked up. */
type KnownCustomer = Pick<CustomerRecord, 'name'> &
  Partial<Pick<CustomerRecord, 'email' | 'address' | 'holdingNumber' | 'vatRegistered'>>;

export type InvoiceAnswers = RatePicking & {
  name: string;
  /** Their details stand for what isn't typed, as long as the name is theirs. */
  known?: KnownCustomer;
  /** They were picked from the list, so the name isn't typed. */
  picked: boolean;
  /** The list of customers is open. */
  picking: boolean;
  /** Typed; otherwise as known. */
  email?: string;
  address?: string;
  vatRegistered?: boolean;
  lines: readonly InvoiceLineDraft[];
  /** Chosen by the farmer; until then they are guessed. */
  books?: { category: IncomeCategory | ''; enterprise: string };
  note: string;
  jobOpen: boolean;
  workFrom: string;
  workTo: string;
  fields: readonly FieldDraft[];
  /** A field being typed in. */
  newField?: FieldDraft;
};

const NOBODY = {
  name: '',
  known: undefined,
  picked: false,
  email: undefined,
  address: undefined,
  vatRegistered: undefined,
};

export const newInvoice = (): InvoiceAnswers => ({
  ...NO_RATES,
  ...NOBODY,
  picking: false,
  lines: [blankLine(defaultPct('registered'))],
  note: '',
  jobOpen: false,
  workFrom: '',
  workTo: '',
  fields: [],
});

/** What the farm's records say to an invoice. */
type InvoiceRecords = {
  scheme: VatScheme;
  customers: readonly CustomerRecord[];
  invoices: readonly InvoiceRecord[];
};

/** What an invoice comes to by its answers: whom it is for, its lines and sums, and where it goes in the books. */
export function invoiceSoFar(answers: InvoiceAnswers, { scheme, customers, invoices }: InvoiceRecords) {
  const customer = customerIn(answers, customers);
  const taxed = carriesTax(scheme, customer.vatRegistered);
  const fields = answers.fields.map(({ name }) => name.trim());
  /** A field was typed in and not added: left there, it would be missing from the invoice. */
  const hasHalfField = !!answers.newField?.name.trim();
  const sums = invoiceSums(answers.lines, taxed, fields);
  const lineLack = answers.lines.map((line) => whatLineLacks(line, taxed)).find(Boolean) ?? halfJob(answers);
  return { customer, taxed, ...sums, lineLack, books: booksOf(answers, invoices), hasHalfField };
}
export type InvoiceSoFar = ReturnType<typeof invoiceSoFar>;

/** A saved job that was picked and not added, or typed and not saved, would be missing from the invoice likewise. */
function halfJob({ pickingFor, rate, rateOpen, changing, rateForm }: RatePicking) {
  if (pickingFor === undefined) return null; // a form that was left open then doesn't show
  if (rate) return `${rate.description} isn't on the invoice yet. Tap Add, or the Back right under it.`;
  const job = rateOpen && !changing && rateForm.job.trim();
  return job ? `${job} isn't on the invoice yet. Save it and pick it, or cancel it.` : null;
}

const isNamed = (name: string) => {
  const wanted = name.trim().toLowerCase();
  return (one: { name: string }) => wanted !== '' && one.name.trim().toLowerCase() === wanted;
};

function customerIn(answers: InvoiceAnswers, customers: readonly CustomerRecord[]) {
  const name = answers.name.trim();
  const known = answers.known && isNamed(name)(answers.known) ? answers.known : undefined;
  // Found by the name alone, an e-mail could be another's of the same name.
  const email = (answers.email ?? known?.email ?? '').trim();
  const remembered = name ? findCustomer(customers, { name, email }) : undefined;
  const theirs = <Key extends 'address' | 'holdingNumber' | 'vatRegistered'>(key: Key) =>
    known?.[key] === undefined ? remembered?.[key] : known[key];
  const registered = theirs('vatRegistered');
  return {
    name,
    email,
    address: (answers.address ?? theirs('address') ?? '').trim(),
    holdingNumber: theirs('holdingNumber')?.trim() ?? '',
    vatRegistered: answers.vatRegistered ?? (registered == null ? null : registered === 1),
  };
}

/** An emptied box may be filled in again for the next name; what stands in it stays. */
const kept = (typed?: string) => (typed?.trim() ? typed : undefined);

/** What follows from another name: whether they are registered is asked anew. */
export const nameCustomer = ({ email, address }: InvoiceAnswers, name: string) => ({
  name,
  email: kept(email),
  address: kept(address),
  vatRegistered: undefined,
});

/** What follows from picking a customer. An e-mail typed for the one picked before isn't theirs. */
export const pickCustomer = (was: InvoiceAnswers, customer: KnownCustomer) => ({
  name: customer.name,
  known: customer,
  picked: true,
  picking: false,
  email: customer.email?.trim() || was.picked ? undefined : kept(was.email),
  address: undefined,
  vatRegistered: undefined,
  jobOpen: was.jobOpen || !!(customer.address?.trim() || customer.holdingNumber?.trim()),
});

/** Someone new in place of whoever was picked. */
export const typeCustomer = (was: InvoiceAnswers): Partial<InvoiceAnswers> =>
  was.picked ? { ...NOBODY, picking: false } : { picking: false };

function booksOf({ name, lines, books }: InvoiceAnswers, invoices: readonly InvoiceRecord[]) {
  if (books) return { ...books, from: null };
  const descriptions = lines.map(({ description }) => description);
  return guessInvoiceBooks(name, descriptions, invoices) ?? { category: '' as const, enterprise: '', from: null };
}

export type InvoiceQuestion = {
  key: 'who' | 'what' | 'extra';
  title: string;
  hint?: string;
  ready: boolean;
  missing: string;
};

/** What is asked before the invoice is checked and sent. `hasRates`: there are saved jobs to pick from. */
export function invoiceQuestions(
  { customer, items, total, lineLack, books, hasHalfField }: InvoiceSoFar,
  { scheme, customers }: InvoiceRecords,
  hasRates: boolean,
): InvoiceQuestion[] {
  const unsaid = scheme === 'flat' && customer.vatRegistered === null;
  return [
    {
      key: 'who',
      title: "Who's it for?",
      hint: customers.length ? "Someone you've invoiced before, or someone new." : 'Their name goes on the invoice.',
      ready: !!customer.name && !!customer.email && !unsaid,
      missing: unsaid && customer.name ? 'Say whether they are VAT registered.' : 'Their name and their email.',
    },
    {
      key: 'what',
      title: "What's it for?",
      hint: hasRates ? 'A job you have done before, or a new one.' : 'What you did, and what it costs.',
      ready: items.length > 0 && total > 0 && !lineLack,
      missing: lineLack ?? 'At least one line with a price on it.',
    },
    {
      key: 'extra',
      title: 'Where does it go in your books?',
      hint: 'This is what your accountant sees. It keeps your books right.',
      ready: !!books.category && !hasHalfField,
      missing: books.category ? 'Add the field you typed in, or cancel it.' : 'Pick what it goes under in your books.',
    },
  ];
}

/** What follows from the farm's VAT scheme, once it is known or another: every percentage is one of its own. */
export const underScheme = ({ lines, rateForm }: InvoiceAnswers, scheme: VatScheme) => ({
  lines: lines.map((line) => ({
    ...line,
    vatPct: isUntouched(line) ? defaultPct(scheme) : pctUnder(scheme, line.vatPct),
  })),
  rateForm: { ...rateForm, vat: pctUnder(scheme, rateForm.vat) },
});

export const NO_FIELD: FieldDraft = { name: '', parcelRef: '', crop: '', hectares: '' };

/** What keeps a field from going on the invoice. */
export function whatFieldLacks({ name }: FieldDraft, fields: readonly FieldDraft[]): Words | null {
  if (!name.trim()) return ['Name the field', 'The name is what the lines are grouped under.'];
  return fields.some(isNamed(name)) ? ['Already on', `${name.trim()} is on this invoice already.`] : null;
}

/** Takes a field off; its lines are then for work across the holding. */
export const withoutField = ({ fields, lines }: InvoiceAnswers, name: string) => ({
  fields: fields.filter((field) => field.name !== name),
  lines: lines.map((line) => (line.field === name ? { ...line, field: '' } : line)),
});

/** The job as it is printed and kept, for an invoice of that day, to be paid within so many days. */
export function invoiceJobOf(
  { workFrom, workTo, fields }: InvoiceAnswers,
  { address }: InvoiceSoFar['customer'],
  day: string,
  payDays = '30',
): InvoiceJob {
  const days = parseInt(payDays, 10);
  const named = fields.filter(({ name }) => name.trim());
  return {
    workFrom: toIsoDay(workFrom) ?? undefined,
    workTo: toIsoDay(workTo) ?? undefined,
    fields: named.map(({ name, parcelRef, crop, hectares }) => ({
      name: name.trim(),
      parcelRef: parcelRef.trim() || undefined,
      crop: crop.trim() || undefined,
      areaHa: readAmount(hectares) || null,
    })),
    due: days > 0 ? addDays(day, days) : undefined,
    customerAddress: address || undefined,
  };
}
