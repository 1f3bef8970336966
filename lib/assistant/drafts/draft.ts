import { bareTag } from '@/lib/base/compareTags';
import { localDay, todayHere } from '@/lib/base/days';
import { asTyped, isNumber, isObject, listOf, membersOf } from '@/lib/base/json';
import { exactNumber } from '@/lib/base/readNumber';
import { tagFromIso } from '@/lib/base/tags';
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
type DraftLine = Pick<InvoiceLine, 'description'> &
  Partial<Pick<InvoiceLine, 'detail' | 'unit'>> &
  Partial<Record<'qty' | 'rate' | 'amount' | 'vatPct', number>>;

/**
 * The day that a draft is about. One without a day is about the day on which it was drawn up, which the message's id tells:
 * what calved yesterday is often confirmed this morning.
 */
export function draftDay(messageId: string, { date }: BirthDraft | TreatmentDraft) {
  const [drawnUp] = /\d{13}$/.exec(messageId) ?? [];
  return date ?? (drawnUp ? localDay(new Date(Number(drawnUp))) : todayHere());
}

/** Reads a draft as it came or was kept, whatever its shape; of a kind that nobody knows it is a treatment. */
export function readDraft(value: unknown): ChatDraft | undefined {
  if (!isObject(value) || Array.isArray(value)) return undefined;
  const draft = membersOf<Record<string, unknown>>(value);
  switch (draft.kind) {
    case 'birth':
      return known<BirthDraft>({
        kind: 'birth',
        calfTag: tagOf(draft.calfTag),
        damTag: tagOf(draft.damTag),
        species: meant(draft.species, SPECIES),
        sex: meant(draft.sex, SEXES),
        date: dayOf(draft.date),
      });
    case 'invoice':
      return known<InvoiceDraft>({
        kind: 'invoice',
        customerName: textOf(draft.customerName),
        customerEmail: textOf(draft.customerEmail),
        note: textOf(draft.note),
        lines: listOf(draft.lines).flatMap(readLine),
      });
    default:
      return known<TreatmentDraft>({
        kind: 'treatment',
        // One that can't be read stays as one that fits nobody, or the others would be saved without it.
        animalTags: listOf(draft.animalTags).flatMap((tag) => (isObject(tag) ? '(tag?)' : (tagOf(tag) ?? []))),
        product: textOf(draft.product),
        batch: textOf(draft.batch),
        date: dayOf(draft.date),
        withdrawalDays: wholeDays(draft.withdrawalDays),
      });
  }
}

function readLine(value: unknown): DraftLine[] {
  if (!isObject(value)) return [];
  const { description, detail, unit, qty, rate, amount, vatPct } = membersOf<DraftLine>(value);
  return [
    known<DraftLine>({
      description: textOf(description) ?? '', // without one it isn't charged
      detail: textOf(detail),
      qty: numberOf(qty),
      unit: textOf(unit),
      rate: numberOf(rate),
      amount: numberOf(amount),
      vatPct: numberOf(vatPct),
    }),
  ];
}

/** What an assistant writes in place of leaving it out: a batch called "unknown" would hide that none was given. */
const NOTHING = /^([-–?]+|n\/?a|none|null|unknown|not \w+)$/i;

const textOf = (value: unknown) => {
  const text = asTyped(value);
  return NOTHING.test(text) ? undefined : text || undefined;
};

/** A tag reader may have typed electronic numbers into the chat. */
const tagOf = (value: unknown) => tagFromIso(bareTag(asTyped(value))) ?? textOf(value);

/** A message's own day needn't be named, and the hour doesn't matter. */
const dayOf = (value: unknown) => {
  const text = textOf(value)?.replace(/^(\d{4}-\d\d-\d\d)T.*/, '$1');
  return text?.toLowerCase() === 'today' ? undefined : text;
};

const SPECIES = { cattle: /^(cattle|cow|calf)$/i, sheep: /^(sheep|ewe|lamb)$/i };
const SEXES = {
  female: /^(f|female|(heifer|ewe|gimmer)( calf| lamb)?)$/i,
  male: /^(m|male|(bull|steer|ram|tup|wether)( calf| lamb)?)$/i,
};

/** A farmer's word counts as the one that the register has: a bull calf mustn't go down as a heifer. */
const meant = <Word extends string>(value: unknown, words: Record<Word, RegExp>) =>
  (Object.keys(words) as Word[]).find((word) => words[word].test(asTyped(value)));

/** Only what is a number as it stands, as "£1,200.00" and "20%" are: "7 to 14" mustn't become 7. */
const numberOf = (value: unknown) => {
  const text = asTyped(value).replace(/%$/, '');
  return [text ? Number(text) : null, exactNumber(text)].find(isNumber);
};

/** A part day counts whole, so that nothing is eaten too early. */
const wholeDays = (value: unknown) => {
  const days = numberOf(value);
  return days === undefined || days < 0 ? undefined : Math.ceil(days);
};

/** Without what is missing, so that a kept draft reads as it was. */
const known = <Draft extends object>(draft: Draft) =>
  Object.fromEntries(Object.entries(draft).filter(([, value]) => value !== undefined)) as Draft;
