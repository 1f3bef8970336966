import { sumOf, wholePence } from '@/lib/base/money';
import type { FigureLine } from '@/lib/books/incomeTax/itsa';
import type { AccountsYear, YearEndAnswers, YearEndPack } from '@/lib/books/yearEnd/yearEndPack';
import type { BooksReport } from '@/lib/money/totals/booksReport';
import { BUSINESS_TYPES } from '@/lib/store/money/business';
import { booksOf } from '../books';
import { businessOf } from '../hmrc/actions';
import type { Host } from '../host';
import { todayOf } from '../play';
import { keptOf } from './answers';
import { figureNotes } from './figureNotes';
import { stockOf } from './stock';

/** The most that a year's machines and kit take off its profit at once. */
const AIA_LIMIT = 1_000_000;

/** The costs of which a part may be private, by the answer that says how much. */
const SHARED = ['vehicle', 'office', 'power'] as const;

/** A year's accounts, from the records that the farm's phones sent and the farmer's answers. */
export function packOf(host: Host, farm: string, year: AccountsYear) {
  const { answers } = keptOf(host, farm, year);
  const type = BUSINESS_TYPES.find(({ key }) => key === businessOf(host, farm).businessType)?.key ?? '';
  const books = booksOf(host, farm, year.from, year.to);
  const stock = stockOf(host, farm, year, answers);
  // A company's accountant has other rules for these two.
  const isCompany = type === 'company';
  const privateShare = isCompany ? 0 : privateOf(books, answers);
  const aia = isCompany ? 0 : Math.min(books.capitalTotal, AIA_LIMIT);
  const adjustments: FigureLine[] = [
    { label: 'Change in stock', amount: stock.stockChange },
    { label: 'Private share of costs', amount: privateShare },
    { label: 'Allowance on machines and kit', amount: -aia },
  ].filter(({ amount }) => amount);
  const profit = sumOf([books.profit, ...adjustments.map(({ amount }) => amount)]);
  const partners = type === 'partnership' ? shared(profit, answers) : [];
  const isOver = year.to < todayOf(host);
  return {
    ...{ type, taxableProfit: profit, adjustedProfit: profit, to: year.to, from: year.from },
    ...{ books, stock, capital: { aia }, privateShare, adjustments, partners, answers },
    notes: figureNotes({ type, books, stock, privateShare, answers, isOver }),
  } satisfies YearEndPack & Record<string, unknown>;
}
export type Pack = ReturnType<typeof packOf>;

const privateOf = ({ overheads }: BooksReport, { privateUse }: YearEndAnswers) =>
  sumOf(
    SHARED.map((key) => {
      const spent = overheads.find((line) => line.key === key)?.amount ?? 0;
      return wholePence((spent * privateUse[key]) / 100);
    }),
  );

/** Each partner's profit; rounded so that together they have all of what is shared out. */
function shared(profit: number, { partners }: YearEndAnswers) {
  let [percent, given] = [0, 0];
  return partners.map(({ name, share }) => {
    const before = given;
    percent += share;
    given = wholePence((profit * percent) / 100);
    return { name, profit: sumOf([given, -before]) };
  });
}
