import { isDay } from '@/lib/base/days';
import { wholePence } from '@/lib/base/money';
import { farmYears, type BooksPeriod } from '@/lib/money/periods';
import { farmBooks } from '@/lib/money/totals/books';
import type { BooksPart, BooksReport } from '@/lib/money/totals/booksReport';
import { listEnterprises, type EnterpriseRecord } from '@/lib/store/money/enterprises';
import { getYearEnd } from '@/lib/store/money/vatAndYearEnd';
import { countToSort } from './sort/sortCounts';

/** What an address says of a period. Anyone can write an address, so it may be anything. */
export type Asked = { from?: unknown; to?: unknown; label?: unknown };

const ASKED = 'asked';

/** The period that was asked for or, where that is none, the accounting year in which the page was opened. */
export async function periodFor({ from, to, label }: Asked, opened: Date): Promise<BooksPeriod> {
  if (isDay(from) && isDay(to) && from <= to)
    return { key: ASKED, label: typeof label === 'string' ? label : '', from, to };
  const [current] = farmYears(opened, await getYearEnd());
  return current;
}

/** All that the page of a period's books shows. */
export async function readBooks(asked: Asked, opened: Date) {
  const period = await periodFor(asked, opened);
  const [report, enterprises, toSort] = await Promise.all([
    farmBooks(period.from, period.to),
    listEnterprises(),
    countToSort(),
  ]);
  return { period, report, enterprises, toSort };
}
export type Books = Awaited<ReturnType<typeof readBooks>>;

const resultOf = (profit: number) => (profit < 0 ? 'Loss' : 'Profit');

/** Profit so far this tax year (25/26); Loss for the tax year 24/25 */
export function profitCaption({ key, label }: BooksPeriod, { profit, vat }: Pick<BooksReport, 'profit' | 'vat'>) {
  const name = label.toLowerCase();
  const when = key !== ASKED ? ` so far this ${name.replace(/^this\s+/, '')}` : name && ` for the ${name}`;
  return resultOf(profit) + when + (vat.at(-1)?.scheme === 'flat' ? ' · with your 4% flat rate addition' : '');
}

export const isEmptyReport = ({ income, variable, overheads }: BooksReport) =>
  !income.length && !variable.length && !overheads.length;

const hasMoney = ({ incomeTotal, costsTotal }: BooksPart) => incomeTotal !== 0 || costsTotal !== 0;

/** The parts of the farm worth a card: the enterprises that earned or spent something come first. */
export function partsToShow(
  { parts }: Pick<BooksReport, 'parts'>,
  enterprises: readonly Pick<EnterpriseRecord, 'id'>[],
) {
  const shown = parts.filter((part) => part.name || !enterprises.length || hasMoney(part) || part.capital.length > 0);
  const isFirst = (part: BooksPart) => part.name !== '' && hasMoney(part);
  return [...shown.filter(isFirst), ...shown.filter((part) => !isFirst(part))];
}

/** What the card of an enterprise or, without a name, of the whole farm says. */
export function partCard(part: BooksPart, hasEnterprises: boolean) {
  const { name, incomeTotal, costsTotal } = part;
  const net = wholePence(incomeTotal - costsTotal);
  const money = { net, moneyIn: incomeTotal, moneyOut: costsTotal };
  if (name) return { ...money, title: name, outLabel: 'Its own costs', caption: 'After its own costs' };
  const caption = hasEnterprises ? 'Overheads, subsidies, and anything not put against an enterprise' : resultOf(net);
  return { ...money, title: 'Whole farm', outLabel: 'Money out', caption };
}

/** What it says besides where it leads to the part's own page. */
export const partLink = (part: BooksPart) => ({
  empty: part.name
    ? `Nothing put against ${part.name} yet. Say it's for ${part.name} when you add a receipt, bill or sale.`
    : undefined,
  link: !part.name || hasMoney(part) ? 'See where it came from ›' : `Open ${part.name} ›`,
});

/** The books of one part of the farm; none where the farm has no such part. */
export async function readPart(name: string, asked: Asked, opened: Date) {
  const period = await periodFor(asked, opened);
  const [{ parts }, enterprises] = await Promise.all([farmBooks(period.from, period.to), listEnterprises()]);
  return { period, part: parts.find((part) => part.name === name), hasEnterprises: enterprises.length > 0 };
}
