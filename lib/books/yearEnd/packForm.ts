import { exactNumber } from '@/lib/base/readNumber';
import type { LivestockRow, YearEndAnswers } from './yearEndPack';

/** What the farmer has typed and picked for a year's pack. */

export type AnswerRow = { name: string; amount: string };

/** The lists that the farmer can make longer, with the words that stand on their cards. */
export const LISTS = {
  bank: {
    title: 'Money in the bank',
    hint: 'From the statement for that day. Overdrawn? Put a minus.',
    name: 'Account',
    amount: 'Balance',
    add: 'Another account',
  },
  loans: { title: 'Loans and HP still owed', hint: '', name: 'Loan', amount: 'Owed', add: 'Another loan' },
  assetsBefore: {
    title: 'Machines and buildings you had before this year',
    hint: "What last year's accounts said they were worth. This year's buys are already in.",
    name: 'What',
    amount: 'Worth',
    add: 'Another',
  },
  partners: {
    title: 'The partners',
    hint: "Each one's share of the profit.",
    name: 'Name',
    amount: 'Share %',
    add: 'Another partner',
  },
} as const;
export type ListName = keyof typeof LISTS;

/** The fields that stand alone, with their labels. */
export const FIELDS = {
  stockOnHand: 'Worth, all together',
  openingStock: "All stock a year before (from last year's accounts)",
  vehicle: 'Pickup %',
  office: 'Phone %',
  power: 'House power %',
} as const;
export type FieldName = keyof typeof FIELDS;

export type PackForm = Record<ListName, AnswerRow[]> &
  Record<FieldName, string> & { livestockMarket: Record<string, string>; herdBasis: boolean };

const typedAs = (amount?: number | null) => (amount == null ? '' : String(amount));

/** The form as it is when it says what is stored. */
export function formOf(answers: Partial<YearEndAnswers>): PackForm {
  const { bank = [], loans = [], assetsBefore = [], partners = [], livestockMarket = {}, privateUse } = answers;
  const money = (rows: readonly { name: string; balance?: number; value?: number }[]) =>
    rows.map(({ name, balance, value }) => ({ name, amount: typedAs(balance ?? value) }));
  return {
    bank: money(bank),
    loans: money(loans),
    assetsBefore: money(assetsBefore),
    partners: partners.map(({ name, share }) => ({ name, amount: typedAs(share) })),
    stockOnHand: typedAs(answers.stockOnHand),
    openingStock: typedAs(answers.openingStock),
    livestockMarket: Object.fromEntries(Object.entries(livestockMarket).map(([key, value]) => [key, typedAs(value)])),
    herdBasis: !!answers.herdBasis,
    vehicle: typedAs(privateUse?.vehicle || null),
    office: typedAs(privateUse?.office || null),
    power: typedAs(privateUse?.power || null),
  };
}

/** A typed amount, or null for none. What can't be read isn't guessed at: accounts are made of this. */
function amountOf(typed: string, field: string) {
  const amount = exactNumber(typed);
  if (Number.isNaN(amount))
    throw new Error(`Check ${field}: “${typed.trim()}” isn't a number that we can read, as 1,250.50 would be.`);
  return amount;
}

/** The answers to send. Rows that lack an amount are left out, as are partners without a name. */
export function answersOf(form: PackForm, livestock: readonly LivestockRow[]): YearEndAnswers {
  const alone = (name: FieldName) => amountOf(form[name], `“${FIELDS[name]}”`);
  const read = (list: ListName) =>
    form[list].map(({ name, amount }) => {
      const { title, amount: label } = LISTS[list];
      return { name: name.trim(), amount: amountOf(amount, `“${label}” under “${title}”`) };
    });
  const money = (list: ListName) =>
    read(list).flatMap(({ name, amount }) => (amount === null ? [] : { name, balance: amount }));
  const market = Object.entries(form.livestockMarket).flatMap(([key, typed]) => {
    const label = livestock.find((row) => row.key === key)?.label ?? key;
    const value = amountOf(typed, `“${label}”`);
    return value === null ? [] : [[key, value] as const];
  });
  return {
    bank: money('bank'),
    loans: money('loans'),
    assetsBefore: money('assetsBefore').map(({ name, balance: value }) => ({ name, value })),
    stockOnHand: alone('stockOnHand'),
    openingStock: alone('openingStock'),
    livestockMarket: Object.fromEntries(market),
    herdBasis: form.herdBasis,
    privateUse: { vehicle: alone('vehicle') ?? 0, office: alone('office') ?? 0, power: alone('power') ?? 0 },
    partners: read('partners').flatMap(({ name, amount }) => (name ? { name, share: amount ?? 0 } : [])),
  };
}
