import { fmtCount } from '@/lib/base/format';
import type { BooksReport } from '@/lib/money/totals/booksReport';
import type { MilkStatement } from '@/lib/store/money/milk';

type Facts = {
  statements: readonly MilkStatement[];
  /** The milk income in the books, in pounds, without what was paid for the statements of other periods. */
  booksMilk: number;
  /** There was such money. */
  isPaidApart: boolean;
  /** The period's, and how many of them the statements' litres took. */
  days: { all: number; milked: number };
  books: BooksReport;
  /** The name of the enterprise that the costs are from; none where they are the whole farm's. */
  dairy?: string;
  cows: number;
  feed: number;
};

/** How far each figure of the costings can be trusted. */
export const notesOn = ({ statements, booksMilk, isPaidApart, days, books, dairy, cows, feed }: Facts) =>
  [
    milkNote(statements, booksMilk),
    !statements.length &&
      isPaidApart &&
      'Milk money paid in this period for other months’ statements counts with those.',
    coverNote(days),
    ...costsNotes(books, dairy),
    cows
      ? `Cows are the ${cows} on the farm today, not an average over the period.`
      : 'No dairy cows on the register, so nothing is worked out per cow.',
    feed !== 0 && 'Feed is in pounds: Tavrel doesn’t keep tonnes yet, so concentrate use per litre isn’t here.',
  ].filter((note) => note !== false);

function milkNote(statements: readonly MilkStatement[], booksMilk: number) {
  if (!statements.length)
    return booksMilk
      ? 'No milk statements in this period, so the milk is the Milk income in the books, in pounds only: no litres or pence per litre. Add the statements through Upload.'
      : 'No milk statements or milk income in this period. Add the statements through Upload.';
  const without = statements.filter(({ litres }) => !litres).length;
  const rest = without === 1 ? ' has no litres, so it is' : 's have no litres, so they are';
  return without > 0 && `${without} milk statement${rest} left out of pence per litre.`;
}

/** A milk month may be a few days off the calendar's. */
const WEEK = 7;

/** Before the farm's first statement and after its last one there are costs, but no litres yet. */
const coverNote = ({ all, milked }: Facts['days']) =>
  milked > 0 &&
  all - milked > WEEK &&
  `The milk statements cover ${milked} of the ${all} days. Litres a cow a day are over those; costs a litre may read high.`;

function costsNotes({ enterprises, checks: { billsToConfirm } }: BooksReport, dairy?: string) {
  return [
    dairy !== undefined
      ? `Costs put against ${dairy}. Overheads not put against an enterprise stay with the whole farm and aren't here.`
      : enterprises.length > 0 &&
        'No enterprise called Dairy, so these are the whole farm’s costs, beef and sheep included.',
    billsToConfirm > 0 && `${fmtCount(billsToConfirm, 'bill')} still to check and confirm aren't counted yet.`,
  ];
}
