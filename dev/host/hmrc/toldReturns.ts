import { groupBy } from '@/lib/base/groupBy';
import { sumOf } from '@/lib/base/money';
import type { VatDraft, VatLine } from '@/lib/books/vat/returns';
import { sameFirm } from '@/lib/money/totals/billsPaid';
import type { Paper, VatBooks } from './vatPapers';

/** A return that went from here: its period, by which accounting it counted, and what it told. */
export type ToldReturn = Pick<VatDraft, 'accounting' | 'sales' | 'purchases'> & { start: string; end: string };

/**
 * The day on which a return to `end` counts each paper: its own or, on cash accounting, the one on which it was paid. A
 * change of accounting leaves papers from before it as they were told. What isn't paid when cash accounting is over counts
 * then, as no later return would have it; what is older than the first return from here, `since`, may have counted elsewhere.
 */
export function countedOn(
  { accounting, registered }: VatBooks,
  since: string,
  end: string,
  returns: readonly ToldReturn[],
) {
  const accountingOn = (day: string) => returns.find((told) => day <= told.end)?.accounting ?? accounting;
  return ({ day, paidOn }: Paper) => {
    if (accountingOn(day) !== 'cash') return day;
    if (paidOn && paidOn <= end) return paidOn;
    const isOver = accounting !== 'cash' || registered.some(({ to }) => day <= to && to <= end);
    return isOver && since <= day ? end : (paidOn ?? '');
  };
}

/**
 * What the books have of each paper beyond what was told of it, below zero where that was more, on the day on which it was
 * told first. Where one took the place of another, as a bill that of its receipt, there is nothing to tell of either.
 */
export function lessTold(lines: readonly VatLine[], told: readonly VatLine[]) {
  const back = byPaper(told).map((line) => ({ ...line, net: -line.net, vat: -line.vat }));
  const left = byPaper([...back, ...lines]);
  const there = new Set(lines.map(keyOf));
  const gone = left.filter((line) => !there.has(keyOf(line)));
  const tookAPlace = (line: VatLine) => {
    const i = gone.findIndex(({ who, net, vat }) => net === -line.net && vat === -line.vat && sameFirm(who, line.who));
    return i >= 0 && gone.splice(i, 1).length > 0;
  };
  const more = left.filter((line) => there.has(keyOf(line)) && !tookAPlace(line));
  return [...more, ...gone].sort((a, b) => (a.date < b.date ? -1 : a.date > b.date ? 1 : 0));
}

/** What the lines of each paper come to, on the day of the first, where that is anything. */
const byPaper = (lines: readonly VatLine[]) =>
  [...groupBy(lines, keyOf).values()]
    .map((same) => ({
      ...same[0]!,
      net: sumOf(same.map(({ net }) => net)),
      vat: sumOf(same.map(({ vat }) => vat)),
    }))
    .filter(({ net, vat }) => net || vat);

const keyOf = ({ kind, id }: VatLine) => `${kind} ${id}`;
