import { daysBetween, todayHere } from '@/lib/base/days';
import { fmtDate, fmtMoney, toIsoDay } from '@/lib/base/format';
import { asTyped } from '@/lib/base/json';
import { vatIn, wholePence } from '@/lib/base/money';
import { isUnread, readAmount, readNumber } from '@/lib/base/readNumber';
import type { Words } from '@/lib/device/dialogs';
import type { MilkReading, MoneyInReading } from '@/lib/link/papers/readings';
import { inCategory } from '@/lib/money/categories';
import { sameFirm } from '@/lib/money/totals/billsPaid';
import { faultIn, readPounds } from '@/lib/money/typedSum';
import { save } from '@/lib/store/db';
import { customerOf, listInvoices, type InvoiceRecord } from '@/lib/store/money/invoices';
import {
  bookedLike,
  confirmMilk,
  joinMilk,
  saveMilk,
  type MilkSource,
  type MilkStatement,
} from '@/lib/store/money/milk';
import { addMoneyIn, listMoneyIn } from '@/lib/store/money/moneyIn';
import { getVatScheme, type VatScheme } from '@/lib/store/money/vatAndYearEnd';

/** What a milk statement tells, as typed. */
const MILK = ['litres', 'pricePpl', 'basePpl', 'butterfat', 'protein', 'scc', 'bactoscan'] as const;
type MilkAnswers = Record<(typeof MILK)[number], string> & {
  /** The milk month's first day is only ever read, and its last one may be picked. */
  periodFrom: string | null;
  periodTo: string;
};

export type MoneyInAnswers = MilkAnswers & {
  category: string;
  payer: string;
  /** Before anything came off. */
  gross: string;
  deductions: string;
  vat: string;
  day: string;
  enterprise: string;
  note: string;
};

/** Of a sale the buyer mostly keeps something back. */
export const isSale = (category: string) => ['livestockSales', 'milk', 'cropSales'].includes(category);

const milkAnswers = (figures: MilkReading = {}): MilkAnswers => ({
  ...(Object.fromEntries(MILK.map((name) => [name, asTyped(figures[name])])) as Record<(typeof MILK)[number], string>),
  periodFrom: figures.periodFrom || null,
  periodTo: toIsoDay(figures.periodTo) ?? '',
});

export const newMoneyIn = (category = 'livestockSales'): MoneyInAnswers => ({
  ...milkAnswers(),
  category,
  payer: '',
  gross: '',
  deductions: '',
  vat: '',
  day: todayHere(),
  enterprise: '',
  note: '',
});

/** The form as a photographed paper fills it. A day on it that no calendar has is left for the farmer to pick. */
export function fromReading({ milk, ...read }: MoneyInReading): MoneyInAnswers {
  const empty = newMoneyIn();
  const category = read.category ? inCategory(asTyped(read.category)).key : empty.category;
  return {
    ...empty,
    ...(category === 'milk' && milk && milkAnswers(milk)),
    category,
    payer: asTyped(read.payer),
    gross: asTyped(read.gross),
    deductions: asTyped(read.deductions),
    vat: asTyped(read.vat),
    day: read.date ? (toIsoDay(read.date) ?? '') : empty.day,
    note: asTyped(read.note),
  };
}

/** The form with the figures of a milk statement that came by e-mail. */
export const fromStatement = ({ buyer, paidOn, gross, deductions, vat, note, ...milk }: MilkStatement) =>
  fromReading({ category: 'milk', payer: buyer, date: paidOn, gross, deductions, vat, note, milk });

/** Whether the form has a box for the VAT. */
export const asksForVat = (category: string, scheme?: VatScheme) => scheme === 'registered' && isSale(category);

/** What stops the save; null when nothing does. */
export function whatMoneyInLacks(
  { category, gross, deductions, vat, day }: MoneyInAnswers,
  scheme?: VatScheme,
): Words | null {
  const sale = isSale(category);
  if (!isUnread(gross) && readAmount(gross) <= 0)
    return ['How much?', sale ? 'What they made, before anything came off.' : 'How much came in.'];
  const fault = faultIn(gross, asksForVat(category, scheme) ? vat : '') ?? faultIn(sale ? deductions : '');
  if (fault) return fault;
  return day ? null : ["That date didn't read", 'Put it in like 24/09/2026.'];
}

/** What to ask before the save, and the answer that lets it go on. */
type Question = [title: string, message: string, yes: string];

/** What to ask of money that looks wrong, or is in the books already; null where all looks right. */
export async function whatLooksWrong(answers: MoneyInAnswers, milkId?: string): Promise<Question | null> {
  const { category, gross, deductions } = answers;
  const [made, off] = [readPounds(gross) ?? 0, readAmount(deductions)];
  // An old ewe may not pay for her haulage, but mostly it's a slip.
  if (isSale(category) && off > made)
    return ['More came off than they made?', `${fmtMoney(off)} off ${fmtMoney(made)}. Is a dot missing?`, 'It did'];
  if (milkId && category === 'milk') return null; // `statementsLike` asks about it
  return (await twiceQuestion(made, answers)) ?? (UNASKED.includes(category) ? null : invoiceQuestion(made, answers));
}

/** Nobody is sent an invoice for these: a dairy pays by its own statement, and a subsidy pays for nothing. */
const UNASKED = ['milk', 'delinked', 'schemes', 'compensation'];

const IN_ALREADY = 'Is that in already?';
const inYourBooks = (payer: string, made: number | null, day: string | null) =>
  `${payer}, ${fmtMoney(made)}, paid ${fmtDate(day)}, is in your books.`;

/** One sum from one payer on one day was put in before, as by a partner. */
async function twiceQuestion(made: number, { payer, day }: MoneyInAnswers): Promise<Question | null> {
  const first = (await listMoneyIn()).find(
    (money) => money.receivedOn === day && wholePence(money.gross ?? 0) === made && sameFirm(money.payer, payer),
  );
  if (!first) return null;
  const there = inYourBooks(first.payer || inCategory(first.category).label, made, day);
  return [IN_ALREADY, `${there} Saved again, it counts twice.`, "It's another one"];
}

/** The milk statements in the books that one which came by e-mail may be, and what to ask of each. */
export async function statementsLike(milkId: string, { category, gross, periodTo, day }: MoneyInAnswers) {
  if (category !== 'milk') return [];
  const like = await bookedLike(milkId, { gross: readPounds(gross) ?? 0, periodTo, paidOn: day });
  return like.map((booked) => {
    const there = inYourBooks(booked.buyer || inCategory(category).label, booked.gross, booked.paidOn);
    const question: Words = [IN_ALREADY, `${there} If it's that one, it takes these figures and counts once.`];
    return { id: booked.id, question };
  });
}

async function invoiceQuestion(made: number, { payer, day }: MoneyInAnswers): Promise<Question | null> {
  // One that was marked paid before its cheque is put in is only known by who paid, and when.
  const isFor = (invoice: InvoiceRecord) =>
    invoice.total !== null &&
    wholePence(invoice.total) === made &&
    sameFirm(payer, customerOf(invoice)) &&
    (!invoice.paid || (!!payer.trim() && Math.abs(daysBetween(invoice.paidOn ?? '', day)) <= 31));
  const invoice = (await listInvoices()).find(isFor); // an unpaid one first
  if (!invoice) return null;
  const { number, paid } = invoice;
  const who = customerOf(invoice);
  const counted = "It's in your books since you sent it, and would count twice.";
  return [
    `Is that ${number} being paid?`,
    paid
      ? `${who} owed you ${fmtMoney(made)} for it, and it's marked paid. ${counted}`
      : `${who} owes you ${fmtMoney(made)} for it. ${counted} Mark it paid under Invoices out instead.`,
    "It's other money",
  ];
}

type Where = {
  /** A milk statement that is there already, and waits. */
  milkId?: string;
  /** The one in the books that it is. */
  bookedId?: string;
  source?: MilkSource;
};

/** Records the money; for milk, its statement with it. */
export const saveMoneyIn = (answers: MoneyInAnswers, { milkId, bookedId, source }: Where) =>
  save(async (db) => {
    const { category, day, enterprise } = answers;
    const above0 = (typed: string) => Math.max(0, readPounds(typed) ?? 0) || null;
    const isRegistered = (await getVatScheme(db)) === 'registered';
    const gross = readPounds(answers.gross) ?? 0;
    const money = {
      gross,
      deductions: isSale(category) ? above0(answers.deductions) : null,
      vat: isRegistered ? vatIn(gross, above0(answers.vat)) : null,
      enterprise: enterprise || null,
      note: answers.note.trim() || null,
    };
    const payer = answers.payer.trim() || null;
    if (category !== 'milk') return addMoneyIn({ ...money, receivedOn: day, payer, category }, db);
    const typed = Object.fromEntries(MILK.map((name) => [name, readNumber(answers[name]) || null]));
    const { periodFrom, periodTo } = answers;
    const figures = { ...money, ...typed, buyer: payer, paidOn: day, periodFrom, periodTo: periodTo || null, source };
    if (!milkId) return saveMilk(figures, db);
    return bookedId ? joinMilk(milkId, bookedId, figures, db) : confirmMilk(milkId, figures, db);
  });
