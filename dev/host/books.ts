import { computeBooks } from '@/lib/money/totals/books';
import { schemeOf } from './hmrc/vat';
import { first, type Host } from './host';
import { recordsOf } from './play';

/** A farm's books between two days, from the records that its phones sent. */
export const booksOf = (host: Host, farm: string, from: string, to: string) =>
  computeBooks(
    {
      scheme: schemeOf(host, farm),
      vatBefore: first<{ value: string }>(
        host.db,
        "SELECT value FROM settings WHERE farm = ? AND key = 'vatBefore'",
        farm,
      )?.value,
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
