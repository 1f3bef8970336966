import { computeBooks } from '@/lib/money/totals/books';
import { schemesOf } from './hmrc/vatSchemes';
import type { Host } from './host';
import { recordsOf } from './play';

/** A farm's books between two days, from the records that its phones sent. */
export const booksOf = (host: Host, farm: string, from: string, to: string) =>
  computeBooks(
    {
      ...schemesOf(host, farm),
      receipts: recordsOf(host, farm, 'receipts'),
      bills: recordsOf(host, farm, 'bills'),
      invoices: recordsOf(host, farm, 'invoices'),
      moneyIn: recordsOf(host, farm, 'money_in'),
      shifts: recordsOf(host, farm, 'shifts'),
      enterprises: [],
    },
    from,
    to,
  );
