import { fmtMoney, unitFor } from '@/lib/base/format';
import { sumOf } from '@/lib/base/money';
import { isUnread, readAmount, readNumber } from '@/lib/base/readNumber';
import { UNREAD_SUM } from '@/lib/money/typedSum';
import type { InvoiceLine } from '@/lib/store/money/invoices';
import { VAT_SCHEMES, type VatScheme } from '@/lib/store/money/vatAndYearEnd';

/** A line of an invoice as it is typed. */
export type InvoiceLineDraft = Record<
  'description' | 'detail' | 'qty' | 'unit' | 'rate' | 'amount' | 'vatPct' | 'field',
  string
> & {
  /** A new job is being typed, rather than a saved one picked. */
  typing: boolean;
  /** Quantity, rate and unit are open. */
  measuring: boolean;
  showDetail: boolean;
  /** Whether a detail is wanted needn't be asked any more. */
  detailAsked: boolean;
  /** The saved job that the line was made from. */
  rateId?: string;
  /** The percentage was typed, and not brought by the job. */
  pctTyped?: boolean;
};

export const blankLine = (vatPct = '', field = ''): InvoiceLineDraft => ({
  description: '',
  detail: '',
  qty: '',
  unit: '',
  rate: '',
  amount: '',
  vatPct,
  field,
  typing: false,
  measuring: false,
  showDetail: false,
  detailAsked: false,
});

/** How each scheme names what it adds: on the invoice, and over the box of a line's percentage. */
export const TAX = {
  registered: { label: 'VAT', box: 'VAT %' },
  flat: { label: 'Flat rate addition', box: 'Flat %' },
  none: { label: 'VAT', box: '' },
} as const satisfies Record<VatScheme, object>;

/** What a scheme adds to a new line, as typed; empty for nothing. */
export const defaultPct = (scheme: VatScheme) =>
  String(VAT_SCHEMES.find(({ key }) => key === scheme)?.defaultPct || '');

/** A percentage that may be from another VAT scheme, as this one has it. What is at 0% stays so. */
export function pctUnder(scheme: VatScheme, typed: string) {
  const pct = readAmount(typed);
  const isOthers = { flat: pct > 0, registered: pct === Number(defaultPct('flat')), none: false };
  return isOthers[scheme] ? defaultPct(scheme) : typed;
}

/** The flat rate addition is only for customers who are registered; as long as nobody said, they count as such. */
export const carriesTax = (scheme: VatScheme, customerRegistered?: boolean | null) =>
  scheme === 'registered' || (scheme === 'flat' && customerRegistered !== false);

/** To the penny, halves up, as the product comes out: 1.005 lies a hair below its half and becomes 1.00. */
const toPence = (pounds: number) => Math.round(pounds * 100) / 100 || 0;

export const priceOf = (qty: number, rate: number) => toPence(qty * rate);

type Price = Pick<InvoiceLineDraft, 'qty' | 'rate' | 'amount'>;

/** Charged by quantity and rate, not by an amount. */
export const isMeasured = ({ qty, rate }: Pick<Price, 'qty' | 'rate'>) => readAmount(qty) > 0 && readAmount(rate) > 0;

/** What a line charges before tax. */
export const netOf = (line: Price) =>
  isMeasured(line) ? priceOf(readAmount(line.qty), readAmount(line.rate)) : toPence(readAmount(line.amount));

export const isUnreadPct = (typed: string) => isUnread(typed.replace(/%\s*$/, ''));

/** What on a line wouldn't be charged as it was typed, and what to do. A percentage without a box is no matter. */
export function whatLineLacks(line: InvoiceLineDraft, taxed: boolean) {
  const money = [isMeasured(line) ? '' : line.amount, line.rate].find(isUnread);
  if (money) return `"${money.trim()}" didn't read. ${UNREAD_SUM[1]}`;
  const pct = taxed && isUnreadPct(line.vatPct) && line.vatPct;
  const other = line.qty.trim() && readNumber(line.qty) === null ? line.qty : pct;
  if (other) return `"${other.trim()}" didn't read. Put in just the number.`;
  if (netOf(line) && !isOnInvoice(line)) return `Say what the ${fmtMoney(netOf(line))} is for, or take it off.`;
  const isHalf = !line.amount.trim() && !isMeasured(line) && !!(readAmount(line.qty) || readAmount(line.rate));
  return isHalf && isOnInvoice(line)
    ? `${line.description.trim()} has no price yet. Put in how many and the rate, or what it comes to.`
    : null;
}

/** Nothing was put on it, so that its percentage is still the farm's. */
export const isUntouched = ({ description, amount, qty, rateId }: InvoiceLineDraft) =>
  !description && !amount && !qty && !rateId;

const isOnInvoice = ({ description }: Pick<InvoiceLineDraft, 'description'>) => description.trim() !== '';

/** What was typed as it is sent, printed and kept, and what it adds up to. `fields` are the names of the fields worked. */
export function invoiceSums(lines: readonly InvoiceLineDraft[], taxed: boolean, fields: readonly string[] = []) {
  const items = lines.filter(isOnInvoice).map((line): InvoiceLine => {
    const amount = netOf(line);
    const vatPct = taxed ? readAmount(line.vatPct) : 0;
    const measured = isMeasured(line);
    const detail = line.detail.trim();
    return {
      description: line.description.trim(),
      ...(detail && { detail }),
      amount,
      vat: toPence((amount * vatPct) / 100),
      vatPct,
      qty: measured ? readAmount(line.qty) : null,
      unit: measured ? line.unit : null,
      rate: measured ? readAmount(line.rate) : null,
      field: fields.includes(line.field) ? line.field : null,
    };
  });
  const goods = sumOf(items.map(({ amount }) => amount));
  const vat = sumOf(items.map((item) => item.vat));
  return { items, goods, vat, total: sumOf([goods, vat]) };
}

/** A rate as a line shows it: with pence, and with whatever it has beyond them, or the line would charge another price. */
export function rateText(rate: number) {
  const text = rate.toFixed(2);
  return Number(text) === rate ? text : String(rate);
}

/** A line to change, made from one that was sent or drafted. */
export function lineFromSent(sent: Pick<InvoiceLine, 'description'> & Partial<InvoiceLine>): InvoiceLineDraft {
  const [qty, rate, amount, vat] = [figure(sent.qty), figure(sent.rate), figure(sent.amount), figure(sent.vat)];
  const measured = qty > 0 && rate > 0;
  const vatPct = sent.vatPct ?? (amount > 0 && vat > 0 ? Math.round((vat / amount) * 100) : 0);
  return {
    ...blankLine(vatPct > 0 ? String(vatPct) : '', sent.field ?? ''),
    description: sent.description,
    detail: sent.detail ?? '',
    unit: unitFor(sent.unit)?.id ?? sent.unit ?? '',
    ...(measured ? { qty: String(qty), rate: rateText(rate) } : { amount: toPence(amount).toFixed(2) }),
    detailAsked: true,
  };
}

const figure = (value: unknown) => Number(value) || 0;
