import type { QuarterlyDraft } from '@/lib/books/incomeTax/itsa';
import { farmYears } from '@/lib/money/periods';
import { booksOf } from '../books';
import type { Host } from '../host';
import { hash } from '../play';
import { businessOf } from './actions';
import { packOf } from '../yearEndPack/pack';

export type Figures = Pick<QuarterlyDraft, 'profit' | 'body'>;

/** What the farm's trade came to between two days, from the records that its phones sent. */
export function figuresOf(host: Host, farm: string, from: string, to: string): Figures {
  const { profit, hmrc } = booksOf(host, farm, from, to);
  const { turnover = 0, other = 0, ...periodExpenses } = Object.fromEntries(hmrc.map((box) => [box.key, box.amount]));
  return { profit, body: { periodIncome: { turnover, other }, periodExpenses } };
}

/** The year-end pack of the accounts that a tax year takes in: those of the last year to end by its last day. */
export function accountsFor(host: Host, farm: string, taxYearEnd: string) {
  const years = farmYears(new Date(taxYearEnd), businessOf(host, farm).yearEnd, 1);
  return packOf(
    host,
    farm,
    years.find(({ to }) => to <= taxYearEnd)!,
  );
}

/** Names what was shown, so that nothing else is filed. */
export const fingerprint = (...shown: unknown[]) => hash(JSON.stringify(shown)).toString(36).slice(2);
