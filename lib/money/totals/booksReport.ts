import { groupBy } from '@/lib/base/groupBy';
import { sumOf, wholePence } from '@/lib/base/money';
import { HMRC_LABEL, type HmrcBox, type inCategory, type outCategory } from '@/lib/money/categories';
import type { VatScheme, VatTime } from '@/lib/store/money/vatAndYearEnd';

/** A sum booked to a category, and to an enterprise or, with an empty name, to the whole farm. */
type Booked<Category> = { category: Category; amount: number; enterprise: string };
export type Earned = Booked<ReturnType<typeof inCategory>>;
export type Spent = Booked<ReturnType<typeof outCategory>>;

/** One category's sum, and how many entries make it up. */
export type BooksLine = { key: string; label: string; amount: number; count: number };

/** What an enterprise earned over its variable costs; an empty name is the whole farm. */
export type EnterpriseMargin = { name: string; income: number; variable: number; margin: number };

/** The books of one enterprise or, with an empty name, of what belongs to none. */
export type BooksPart = {
  name: string;
  income: BooksLine[];
  /** Variable costs. */
  costs: BooksLine[];
  overheads: BooksLine[];
  /** All of the farm's; no enterprise has any. */
  capital: BooksLine[];
  incomeTotal: number;
  costsTotal: number;
};

export type HmrcBoxTotal = { key: HmrcBox; label: string; amount: number };

/** How many entries the farmer should look at, and how many were left out of the books. */
export type BooksChecks = {
  receiptsNoAmount: number;
  billsNoVat: number;
  receiptsNoVat: number;
  /** Of any day. */
  billsToConfirm: number;
  receiptsMatchedToBills: number;
  wagesFromTimesheets: number;
  shiftsWithoutRate: number;
};

/** The books of a period, in pounds. Lists have their largest sums first. */
export type BooksReport = {
  from: string;
  to: string;
  /** The farm's VAT scheme now. */
  scheme: VatScheme;
  /** Those of the period, the first one first. */
  vat: VatTime[];
  income: BooksLine[];
  incomeTotal: number;
  variable: BooksLine[];
  overheads: BooksLine[];
  costsTotal: number;
  profit: number;
  /** Machines, kit and buildings bought: neither in the costs nor in the profit. */
  capital: BooksLine[];
  capitalTotal: number;
  /** Empty on a farm without enterprises. */
  enterprises: EnterpriseMargin[];
  parts: BooksPart[];
  hmrc: HmrcBoxTotal[];
  checks: BooksChecks;
};

type Totals = Omit<BooksReport, 'from' | 'to' | 'scheme' | 'vat' | 'checks'>;

/** Adds up what was booked, for the farm's enterprises in their order. */
export function addUp(earned: readonly Earned[], spent: readonly Spent[], enterprises: readonly string[]): Totals {
  const farm = profitAndLoss(earned, spent);
  const capital = linesOf(spent.filter(({ category }) => category.group === 'capital'));
  const earnedBy = groupBy(earned, ({ enterprise }) => enterprise);
  const spentBy = groupBy(spent, ({ enterprise }) => enterprise);
  const parts = [...enterprises, ''].map((name) => {
    const { variable: costs, ...part } = profitAndLoss(earnedBy.get(name) ?? [], spentBy.get(name) ?? []);
    return { name, ...part, costs, capital: name ? [] : capital };
  });
  const margins = [...enterprises, ''].map((name) => {
    const income = sum(earnedBy.get(name) ?? []);
    const variable = sum((spentBy.get(name) ?? []).filter(({ category }) => category.group === 'variable'));
    return { name, income, variable, margin: wholePence(income - variable) };
  });
  return {
    ...farm,
    profit: wholePence(farm.incomeTotal - farm.costsTotal),
    capital,
    capitalTotal: sum(capital),
    enterprises: enterprises.length ? margins.filter(({ name, income, variable }) => name || income || variable) : [],
    parts,
    hmrc: hmrcBoxes([...earned, ...spent]),
  };
}

function profitAndLoss(earned: readonly Earned[], spent: readonly Spent[]) {
  const income = linesOf(earned);
  const variable = linesOf(spent.filter(({ category }) => category.group === 'variable'));
  const overheads = linesOf(spent.filter(({ category }) => category.group === 'overhead'));
  return { income, variable, overheads, incomeTotal: sum(income), costsTotal: sum([...variable, ...overheads]) };
}

const sum = (entries: readonly { amount: number }[]) => sumOf(entries.map(({ amount }) => amount));

/** A line for each category, the largest sum first. */
const linesOf = (booked: readonly (Earned | Spent)[]): BooksLine[] =>
  [...groupBy(booked, ({ category }) => category)]
    .map(([{ key, label }, entries]) => ({ key, label, amount: sum(entries), count: entries.length }))
    .sort((a, b) => b.amount - a.amount);

/** Every box that anything was booked to, in the return's order. */
function hmrcBoxes(booked: readonly (Earned | Spent)[]): HmrcBoxTotal[] {
  const boxes = groupBy(booked, ({ category }) => category.hmrc);
  return (Object.keys(HMRC_LABEL) as HmrcBox[]).flatMap((key) => {
    const entries = boxes.get(key);
    return entries ? { key, label: HMRC_LABEL[key], amount: sum(entries) } : [];
  });
}
