import { fmtCount, fmtMoney } from '@/lib/base/format';
import { sumOf } from '@/lib/base/money';
import type { YearEndAnswers, YearEndPack } from '@/lib/books/yearEnd/yearEndPack';
import type { BooksReport } from '@/lib/money/totals/booksReport';
import type { stockOf } from './stock';

type Figured = {
  type: YearEndPack['type'];
  books: BooksReport;
  stock: ReturnType<typeof stockOf>;
  privateShare: number;
  answers: YearEndAnswers;
  isOver: boolean;
};

/** What someone who reads a pack's figures has to know of them. */
export function figureNotes({ type, books, stock, privateShare, answers, isOver }: Figured) {
  const { billsToConfirm, receiptsNoAmount, shiftsWithoutRate } = books.checks;
  const percent = sumOf(answers.partners.map(({ share }) => share));
  return [
    !isOver && "The year isn't over: these are the figures so far.",
    stock.missing.length > 0 && `The change in stock isn't in yet. Still to say: ${stock.missing.join(', ')}.`,
    privateShare > 0 && `${fmtMoney(privateShare)} of the costs was private, and isn't taken off the profit.`,
    type === 'partnership' && percent !== 100 && `The partners' shares come to ${percent}%, not 100%.`,
    billsToConfirm > 0 && `Still to check, and not in here: ${fmtCount(billsToConfirm, 'bill')} that came by email.`,
    receiptsNoAmount > 0 && `Without an amount, and not in here: ${fmtCount(receiptsNoAmount, 'receipt')}.`,
    shiftsWithoutRate > 0 && `Without a rate of pay, and not in here: ${fmtCount(shiftsWithoutRate, 'shift')}.`,
  ].filter((note) => note !== false);
}
