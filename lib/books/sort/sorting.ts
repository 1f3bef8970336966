import { fmtDate } from '@/lib/base/format';
import { groupBy } from '@/lib/base/groupBy';
import { vatIn, wholePence } from '@/lib/base/money';
import { guessInvoiceBooks } from '@/lib/money/invoice/invoiceGuess';
import { save } from '@/lib/store/db';
import type { itemsToRefile, SortItem } from '@/lib/store/money/bookChecks';
import { setBooks } from '@/lib/store/money/enterprises';
import { invoiceLines, invoicesToFile, listInvoices, type InvoiceRecord } from '@/lib/store/money/invoices';
import { itemKey, type Suggestions } from './refile';

/** Receipt · 03/04/2026 */
export const kindAndDay = ({ kind, date }: SortItem) => `${kind === 'receipt' ? 'Receipt' : 'Bill'} · ${fmtDate(date)}`;

/** The VAT in a price that includes it at 20%. */
export const vatInPrice = (total: number) => wholePence(total / 6);

/** A VAT amount as typed, to the penny; null for what is no plain number, and for what can't be the VAT of that price. */
export function typedVat(typed: string, total: number) {
  const vat = typed.trim() ? wholePence(Number(typed)) : NaN;
  const isPlain = vat >= 0 || (vat < 0 && total < 0);
  return isPlain && Math.abs(vat) < Math.abs(total) ? vatIn(total, vat) : null;
}

/** What VAT the farmer said was in an item, by `itemKey`. */
export type VatAnswers = Readonly<Record<string, { item: SortItem; vat: number }>>;

/** What has no VAT, and in its old place what the farmer has just answered, so that it can be undone. */
export function vatRows(toFill: readonly SortItem[], answers: VatAnswers): SortItem[] {
  const open = toFill.filter((item) => !answers[itemKey(item)]);
  const rows = [...open, ...Object.values(answers).map(({ item }) => item)];
  return rows.sort((a, b) => compare(b.date, a.date) || compare(a.id, b.id));
}

const compare = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);

export type ItemToRefile = Awaited<ReturnType<typeof itemsToRefile>>[number];
/** An enterprise's name, or '' for the whole farm, by `itemKey`. */
export type Enterprises = Readonly<Record<string, string>>;

/** The items that a suggestion moves out of Other. */
export const itemsToMove = (items: readonly ItemToRefile[], suggestions: Suggestions) =>
  items.filter((item) => (suggestions[itemKey(item)]?.category ?? 'other') !== 'other');

/** Files them where the suggestions say; an enterprise only where another was picked. */
export const moveItems = (items: readonly ItemToRefile[], suggestions: Suggestions, picked: Enterprises) =>
  save(async (db) => {
    for (const item of items) {
      const key = itemKey(item);
      const enterprise = picked[key] === (item.enterprise ?? '') ? undefined : picked[key];
      const table = item.kind === 'receipt' ? 'receipts' : 'bills';
      await setBooks(table, item.id, { category: suggestions[key]?.category, enterprise }, db);
    }
  });

/** Where an invoice belongs in the books; no category while nobody can say. */
export type InvoiceChoice = { category: string | null; enterprise: string };
export type InvoiceToSort = { invoice: InvoiceRecord; guess: InvoiceChoice };

const customerKey = ({ customerName }: InvoiceRecord) => (customerName ?? '').trim().toLowerCase();

/** The invoices that the books only know as sales, with what their lines and the customer's earlier ones tell. */
export async function invoicesToSort(): Promise<InvoiceToSort[]> {
  const [toFile, all] = await Promise.all([invoicesToFile(), listInvoices()]);
  const byCustomer = groupBy(all, customerKey);
  return toFile.map((invoice) => {
    const lines = invoiceLines(invoice).map((line) => line?.description ?? '');
    const guess = guessInvoiceBooks(invoice.customerName, lines, byCustomer.get(customerKey(invoice)) ?? []);
    const enterprise = invoice.enterprise || guess?.enterprise || '';
    return { invoice, guess: { category: guess?.category ?? null, enterprise } };
  });
}

export const fileInvoices = (choices: readonly ({ id: string } & InvoiceChoice)[]) =>
  save(async (db) => {
    for (const { id, category, enterprise } of choices) await setBooks('invoices', id, { category, enterprise }, db);
  });
