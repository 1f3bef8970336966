import { fmtMoney } from '@/lib/base/format';
import { dayWords } from '@/lib/books/dateWords';
import type { FigureLine } from '@/lib/books/incomeTax/itsa';
import { packProfit } from '@/lib/books/yearEnd/packWords';
import type { BooksLine } from '@/lib/money/totals/booksReport';
import { SHARES } from './livestock';
import type { Pack } from './pack';

type Table = {
  title: string;
  lines: FigureLine[];
  /** What the lines come to together is called. */
  sum?: string;
  note?: string;
};

const counted = ({ label, count, amount }: BooksLine) => ({ label: `${label} (${count})`, amount });

const named = (rows: readonly { name: string; balance: number }[]) =>
  rows.map(({ name, balance: amount }) => ({ label: name || 'Without a name', amount }));

/** The amounts of a year's accounts, in the order in which an accountant asks for them. */
export function packTables(pack: Pack): Table[] {
  const { books, stock, answers, partners } = pack;
  const { label: profit } = packProfit(pack);
  const onTheDay = `on ${dayWords(pack.to)}`;
  const livestock = stock.livestock.rows.map(({ key, label, count, value }) => {
    const market = answers.livestockMarket[key];
    const worth = value === undefined ? ' (not valued yet)' : market ? `, market value ${fmtMoney(market)} a head` : '';
    return { label: `${label}, ${count} head${worth}`, amount: value ?? 0 };
  });
  const bought = { label: 'Bought this year', amount: books.capitalTotal };
  return [
    {
      title: profit,
      lines: [{ label: 'Profit in the books', amount: books.profit }, ...pack.adjustments],
      sum: profit,
    },
    { title: 'Money in', lines: books.income.map(counted), sum: 'All money in' },
    { title: 'Variable costs', lines: books.variable.map(counted), sum: 'All variable costs' },
    { title: 'Overheads', lines: books.overheads.map(counted), sum: 'All overheads' },
    {
      title: `Stock ${onTheDay}`,
      lines: [...livestock, { label: 'Feed, fertiliser and fuel', amount: stock.inShed ?? 0 }],
      sum: 'All stock',
      note: [
        `Cattle born here are taken at ${100 * SHARES.cattle}% of their market value and sheep at ${100 * SHARES.sheep}%; animals that were bought, at their price.`,
        stock.opening !== null && `A year before all stock came to ${fmtMoney(stock.opening)}.`,
      ]
        .filter(Boolean)
        .join(' '),
    },
    {
      title: 'Machines, kit and buildings',
      lines: [
        ...answers.assetsBefore.map(({ name, value }) => ({
          label: `${name || 'Without a name'}, from before`,
          amount: value,
        })),
        ...(bought.amount ? [bought] : []),
      ],
      sum: 'All machines, kit and buildings',
    },
    { title: `In the bank ${onTheDay}`, lines: named(answers.bank), sum: 'All in the bank' },
    { title: `Loans and HP owed ${onTheDay}`, lines: named(answers.loans), sum: 'All owed' },
    { title: 'The partners', lines: partners.map(({ name, profit }) => ({ label: name, amount: profit })) },
    { title: "By HMRC's boxes", lines: books.hmrc },
  ].filter(({ lines }) => lines.length > 0);
}
