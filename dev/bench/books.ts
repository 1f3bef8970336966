import { BIG, fillFarm } from '@/dev/farm';
import { addDays, todayIso } from '@/lib/base/days';
import { farmBooks } from '@/lib/money/totals/books';
import { compare, type Measured } from './measure';
import { bareRead, onFarm } from './store';

const today = todayIso();
const PAPERS = {
  receipts: 'spentAt',
  bills: 'billedOn',
  invoices: 'sentAt',
  money_in: 'receivedOn',
  shifts: 'workedOn',
};

async function booksSince(name: string, from: string): Promise<Measured> {
  const reads: (() => Promise<unknown>)[] = [];
  for (const [table, day] of Object.entries(PAPERS)) reads.push(await bareRead(`${table} WHERE ${day} >= '${from}'`));
  const bare = async () => {
    for (const read of reads) await read();
  };
  return { name, against: 'one read of its papers', ...(await compare(() => farmBooks(from, today), bare, 2)) };
}

/** The books of the biggest farm, which keeps some 8,000 bills and receipts. */
export const benchBooks = () =>
  onFarm(
    () => fillFarm({ today, cattle: BIG }),
    async (): Promise<Measured[]> => [
      await booksSince("a year's books", addDays(today, -365)),
      await booksSince('the books of all years', '2000-01-01'),
    ],
  );
