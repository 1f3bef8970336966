import { fmtMoney } from '@/lib/base/format';
import { dayWords } from '@/lib/books/dateWords';
import { packProfit } from '@/lib/books/yearEnd/packWords';
import type { YearEndNotes } from '@/lib/books/yearEnd/yearEndPack';
import type { Pack } from './pack';

/** Plays the assistant that reads a year. What it says is in the pack; nobody takes it for the real one's. */
export function tovosNotes(pack: Pack): YearEndNotes {
  const { books, to } = pack;
  const { label, profit } = packProfit(pack);
  const day = dayWords(to);
  const [cost] = [...books.variable, ...books.overheads].sort((a, b) => b.amount - a.amount);
  return {
    summary: `In the year to ${day} ${fmtMoney(books.incomeTotal)} came in and ${fmtMoney(books.costsTotal)} went out. ${label}: ${fmtMoney(profit)}. (This is a practice reading: no assistant has seen your year.)`,
    questions: [
      cost && `${cost.label} cost most, at ${fmtMoney(cost.amount)}. Is all of that for the farm?`,
      books.capitalTotal > 0 &&
        `Which of the ${fmtMoney(books.capitalTotal)} for machines, kit and buildings went on buildings? They get another allowance.`,
      `Are all bills in for what was done or delivered by ${day}?`,
    ].filter((question) => typeof question === 'string'),
  };
}
