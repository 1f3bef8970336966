import { addDays, daysBetween, isDay, todayIso } from '@/lib/base/days';
import { select, type Db } from '@/lib/store/db';
import type { AnimalSpecies } from '@/lib/store/herd/animals';
import type { TreatmentRecord } from './treatments';

export type MeatWithdrawal = Pick<
  TreatmentRecord,
  'animalId' | 'animalTag' | 'headCount' | 'product' | 'withdrawalEnd'
> & { species: AnimalSpecies; daysLeft: number };

export type MilkWithdrawal = Pick<TreatmentRecord, 'animalId' | 'animalTag' | 'product'> & {
  milkEnd: string;
  daysLeft: number;
};

/** `who` is the one animal's tag, or how many animals there are. */
export type RedoseDue = { product: string; who: string; redoseOn: string; daysLeft: number };

/** The animals not yet clear for slaughter, up to and including the day that their withdrawal ends. */
export async function activeWithdrawals(open?: Db): Promise<MeatWithdrawal[]> {
  const today = todayIso();
  const rows = await select<Omit<MeatWithdrawal, 'species' | 'daysLeft'> & Pick<TreatmentRecord, 'species'>>(
    open,
    `SELECT animalId, animalTag, headCount, species, product, withdrawalEnd FROM treatments
     WHERE withdrawalEnd >= ? ORDER BY withdrawalEnd`,
    today,
  );
  const found = new Map<string, MeatWithdrawal>();
  for (const row of rows) {
    const key = JSON.stringify([row.animalId, row.withdrawalEnd, row.product]);
    if (found.has(key) || !isDay(row.withdrawalEnd)) continue;
    found.set(key, { ...row, species: row.species ?? 'cattle', daysLeft: daysBetween(today, row.withdrawalEnd) });
  }
  return [...found.values()];
}

/** The animals whose milk is kept out of the tank, each by its last withdrawal; on the day it ends the milk goes in. */
export async function milkWithdrawals(open?: Db): Promise<MilkWithdrawal[]> {
  const today = todayIso();
  const rows = await select<Omit<MilkWithdrawal, 'daysLeft'>>(
    open,
    `SELECT animalId, animalTag, product, withdrawalMilkEnd AS milkEnd FROM treatments
     WHERE withdrawalMilkEnd > ? ORDER BY withdrawalMilkEnd DESC, rowid`,
    today,
  );
  const last = new Map<string, MilkWithdrawal>();
  for (const row of rows)
    if (!last.has(row.animalId) && isDay(row.milkEnd))
      last.set(row.animalId, { ...row, daysLeft: daysBetween(today, row.milkEnd) });
  return [...last.values()].sort((one, other) => one.daysLeft - other.daysLeft);
}

/** The second doses due within so many days, a line for each product and day. */
export async function redosesDue(days = 7, open?: Db): Promise<RedoseDue[]> {
  const today = todayIso();
  const rows = await select<{ product: string; redoseOn: string; animalTag: string; count: number }>(
    open,
    `SELECT product, redoseOn, animalTag, COUNT(*) AS count FROM treatments
     WHERE redoseOn BETWEEN ? AND ? GROUP BY redoseOn, product ORDER BY redoseOn, MIN(rowid)`,
    today,
    addDays(today, days),
  );
  return rows
    .filter(({ redoseOn }) => isDay(redoseOn))
    .map(({ product, redoseOn, animalTag, count }) => ({
      product,
      who: count === 1 ? animalTag : `${count} animals`,
      redoseOn,
      daysLeft: daysBetween(today, redoseOn),
    }));
}
