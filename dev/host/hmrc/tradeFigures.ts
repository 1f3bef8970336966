import type { FigureLine, QuarterlyDraft } from '@/lib/books/incomeTax';
import { computeBooks } from '@/lib/money/books';
import type { Host } from '../host';
import { hash, recordsOf } from '../play';
import { schemeOf } from './vat';

export type Figures = Pick<QuarterlyDraft, 'profit' | 'body'> & { bought: number };

/** What the farm's trade came to between two days, from the records that its phones sent. */
export function figuresOf(host: Host, farm: string, from: string, to: string): Figures {
  const rows = {
    receipts: recordsOf(host, farm, 'receipts'),
    bills: recordsOf(host, farm, 'bills'),
    invoices: recordsOf(host, farm, 'invoices'),
    moneyIn: recordsOf(host, farm, 'money_in'),
    shifts: recordsOf(host, farm, 'shifts'),
  };
  const { profit, hmrc, capitalTotal } = computeBooks(
    { ...rows, scheme: schemeOf(host, farm), enterprises: [] },
    from,
    to,
  );
  const { turnover = 0, other = 0, ...periodExpenses } = Object.fromEntries(hmrc.map((box) => [box.key, box.amount]));
  return { profit, body: { periodIncome: { turnover, other }, periodExpenses }, bought: capitalTotal };
}

/** What the year's accounts change in these figures: all of what was bought for keeps comes off at once. */
export const adjustmentsTo = ({ bought }: Figures): FigureLine[] =>
  bought ? [{ label: 'Allowance on machines and kit', amount: -bought }] : [];

/** Names what was shown, so that nothing else is filed. */
export const fingerprint = (...shown: unknown[]) => hash(JSON.stringify(shown)).toString(36).slice(2);
