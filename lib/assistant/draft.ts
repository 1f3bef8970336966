import { asTyped, isObject } from '@/lib/base/json';
import type { InvoiceLine } from '@/lib/store/money/invoices';

/**
 * A record that the assistant drew up, for the farmer to confirm. Tags are as the farmer said them, mostly the end of one;
 * days are ISO days. What it doesn't know is missing.
 */
export type ChatDraft = BirthDraft | TreatmentDraft | InvoiceDraft;

export type BirthDraft = {
  kind: 'birth';
  calfTag?: string;
  damTag?: string;
  species?: 'cattle' | 'sheep';
  sex?: 'female' | 'male';
  date?: string;
};
export type TreatmentDraft = {
  kind: 'treatment';
  animalTags: string[];
  product?: string;
  batch?: string;
  date?: string;
  /** Of meat. */
  withdrawalDays?: number;
};
export type InvoiceDraft = {
  kind: 'invoice';
  customerName?: string;
  customerEmail?: string;
  note?: string;
  lines: DraftLine[];
};
export type DraftLine = Partial<Pick<InvoiceLine, 'description' | 'detail' | 'unit'>> &
  Partial<Record<'qty' | 'rate' | 'amount' | 'vatPct', number>>;

/** Reads a draft as it came or was kept, whatever its shape; of a kind that nobody knows it is a treatment. */
export function readDraft(value: unknown): ChatDraft | undefined {
  if (!isObject(value) || Array.isArray(value)) return undefined;
  const draft = value as Record<string, unknown>;
  const text = (key: string) => asTyped(draft[key]) || undefined;
  const one = <Word extends string>(key: string, words: readonly Word[]) =>
    words.find((word) => word === asTyped(draft[key]).toLowerCase());
  switch (draft.kind) {
    case 'birth':
      return known<BirthDraft>({
        kind: 'birth',
        calfTag: text('calfTag'),
        damTag: text('damTag'),
        species: one('species', ['cattle', 'sheep']),
        sex: one('sex', ['female', 'male']),
        date: text('date'),
      });
    case 'invoice':
      return known<InvoiceDraft>({
        kind: 'invoice',
        customerName: text('customerName'),
        customerEmail: text('customerEmail'),
        note: text('note'),
        lines: listOf(draft.lines).flatMap(readLine),
      });
    default:
      return known<TreatmentDraft>({
        kind: 'treatment',
        animalTags: listOf(draft.animalTags).map(asTyped).filter(Boolean),
        product: text('product'),
        batch: text('batch'),
        date: text('date'),
        withdrawalDays: wholeDays(draft.withdrawalDays),
      });
  }
}

function readLine(value: unknown): DraftLine[] {
  if (!isObject(value)) return [];
  const line = value as Record<string, unknown>;
  const text = (key: string) => asTyped(line[key]) || undefined;
  return [
    known<DraftLine>({
      description: text('description'),
      detail: text('detail'),
      qty: numberOf(line.qty),
      unit: text('unit'),
      rate: numberOf(line.rate),
      amount: numberOf(line.amount),
      vatPct: numberOf(line.vatPct),
    }),
  ];
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** Only what is a number as it stands: "7 to 14" mustn't become 7. */
const numberOf = (value: unknown) => {
  const number = asTyped(value) === '' ? NaN : Number(value);
  return Number.isFinite(number) ? number : undefined;
};

/** A part day counts whole, so that nothing is eaten too early. */
const wholeDays = (value: unknown) => {
  const days = numberOf(value);
  return days === undefined || days < 0 ? undefined : Math.ceil(days);
};

/** Without what is missing, so that a kept draft reads as it was. */
const known = <Draft extends object>(draft: Draft) =>
  Object.fromEntries(Object.entries(draft).filter(([, value]) => value !== undefined)) as Draft;
