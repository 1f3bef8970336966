import { fillFarm } from '@/dev/farm';
import { addDays, todayIso } from '@/lib/base/days';
import { farmBooks } from '@/lib/money/totals/books';
import { listBills } from '@/lib/store/money/bills';
import { bareReads, onBigFarm } from './bigFarm';
import { compare, timed } from './measure';

const today = todayIso();
const PAPERS = {
  receipts: 'spentAt',
  bills: 'billedOn',
  invoices: 'sentAt',
  money_in: 'receivedOn',
  shifts: 'workedOn',
};

async function booksSince(name: string, from: string) {
  const papers = await bareReads(...Object.entries(PAPERS).map(([table, day]) => `${table} WHERE ${day} >= '${from}'`));
  const books = timed(() => farmBooks(from, today));
  return compare(name, books, 3, papers, 'a bare read of its papers');
}

/** The books of the biggest farm, which keeps some 8,000 bills and receipts. */
export const benchBooks = () =>
  onBigFarm(fillFarm, async () => {
    const bills = timed(() => listBills());
    return [
      await booksSince("a year's books", addDays(today, -365)),
      await booksSince('the books of all years', '2000-01-01'),
      await compare('all bills', bills, 3, await bareReads('bills'), 'a bare read of them'),
    ];
  });
