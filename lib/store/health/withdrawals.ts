import { addDays, daysBetween, isDay, todayIso } from '@/lib/base/days';
import { groupBy } from '@/lib/base/groupBy';
import { select, type Db } from '@/lib/store/db';
import type { AnimalSpecies } from '@/lib/store/herd/animals';
import { productKey } from './medicines';
import { isFlockDose, withNames, type TreatmentRecord } from './treatments';

/** `lastEnd` is when the last one in the same animal or group ends: it isn't called clear before. */
export type MeatWithdrawal = Pick<
  TreatmentRecord,
  'animalId' | 'animalTag' | 'headCount' | 'product' | 'withdrawalEnd'
> & { species: AnimalSpecies; daysLeft: number; lastEnd: string };

export type MilkWithdrawal = Pick<TreatmentRecord, 'animalId' | 'animalTag' | 'product'> & {
  milkEnd: string;
  daysLeft: number;
};

/** The first day on which an animal may go for slaughter: on the last one of its withdrawal it may not. */
export const clearFrom = (withdrawalEnd: string) => addDays(withdrawalEnd, 1);

/** `who` is the one animal's tag, or how many animals there are. */
export type RedoseDue = { product: string; who: string; redoseOn: string; daysLeft: number };

/** Leaves out the animals treated that have died or left since. */
export const IS_HERE = `NOT EXISTS (SELECT id FROM animals WHERE id = animalId AND status <> 'on_farm')`;

/** Tells the treatments with a meat withdrawal: one of 0 days ends on the day that it began. */
export const HAS_WITHDRAWAL = 'withdrawalEnd > treatedAt';

type Running = Omit<MeatWithdrawal, 'species' | 'daysLeft'> & Pick<TreatmentRecord, 'id' | 'species'>;

/** The animals not yet clear for slaughter, up to and including the day that their withdrawal ends. */
export const activeWithdrawals = (open?: Db) =>
  running(todayIso(), '', ({ animalId, withdrawalEnd, product }) => [animalId, withdrawalEnd, product], open);

/** Those that are on the farm. Each dose to a sheep group counts: it went into different sheep. */
export const withdrawalsHere = (open?: Db) => withdrawalsFrom(todayIso(), open);

/** The same with those that have ended since `from`, whose days left are negative. */
export const withdrawalsFrom = (from: string, open?: Db) => running(from, `AND ${IS_HERE}`, keyHere, open);

/** Those that run on a day, which may lie ahead or back: what was given only later isn't among them. */
export const withdrawalsOn = (day: string, open?: Db) =>
  running(day, `AND treatedAt <= ?1 AND ${IS_HERE}`, keyHere, open);

const keyHere = ({ id, animalId, withdrawalEnd, product }: Running) =>
  isFlockDose({ animalId }) ? [id] : [animalId, withdrawalEnd, product];

async function running(
  from: string,
  where: string,
  keyOf: (row: Running) => string[],
  open?: Db,
): Promise<MeatWithdrawal[]> {
  const today = todayIso();
  const rows = await select<Running>(
    open,
    `SELECT id, animalId, animalTag, headCount, species, product, withdrawalEnd,
       (SELECT MAX(withdrawalEnd) FROM treatments AS other
        WHERE other.animalId = treatments.animalId AND ${HAS_WITHDRAWAL}) AS lastEnd
     FROM treatments WHERE withdrawalEnd >= ? AND ${HAS_WITHDRAWAL} ${where} ORDER BY withdrawalEnd`,
    from,
  );
  const found = new Map<string, MeatWithdrawal>();
  for (const row of rows) {
    const key = keyOf(row).join('\n');
    if (found.has(key) || !isDay(row.withdrawalEnd)) continue;
    const { id: _, ...entry } = row;
    const species = isFlockDose(row) ? 'sheep' : (row.species ?? 'cattle');
    found.set(key, { ...entry, species, daysLeft: daysBetween(today, row.withdrawalEnd) });
  }
  return withNames([...found.values()], open);
}

/**
 * Of each animal the last withdrawal: it is clear only once that has ended. Which sheep of a group had a dose nobody knows,
 * so each of those stays. The list is one from above, with the earliest end first.
 */
export function lastOfEach(running: readonly MeatWithdrawal[]) {
  const last = new Map(running.map((one) => [one.animalId, one]));
  return running.filter((one) => isFlockDose(one) || last.get(one.animalId) === one);
}

/** How many animals such a list is about. Two products that a group had went into the same sheep, as a rule. */
export function headIn(running: readonly MeatWithdrawal[]) {
  const most = new Map<string, number>();
  const byProduct = groupBy(lastOfEach(running), (one) => `${one.animalId}\n${productKey(one.product)}`);
  for (const doses of byProduct.values()) {
    const { animalId } = doses[0]!;
    const heads = doses.reduce((sum, { headCount }) => sum + (headCount ?? 1), 0);
    most.set(animalId, Math.max(heads, most.get(animalId) ?? 0));
  }
  return [...most.values()].reduce((sum, heads) => sum + heads, 0);
}

/** The animals whose milk is kept out of the tank, each by its last withdrawal; on the day it ends the milk goes in. */
export async function milkWithdrawals(open?: Db): Promise<MilkWithdrawal[]> {
  const today = todayIso();
  const rows = await select<Omit<MilkWithdrawal, 'daysLeft'>>(
    open,
    `SELECT animalId, animalTag, product, withdrawalMilkEnd AS milkEnd FROM treatments
     WHERE withdrawalMilkEnd > ? AND ${IS_HERE} ORDER BY withdrawalMilkEnd DESC, rowid`,
    today,
  );
  const last = new Map<string, MilkWithdrawal>();
  for (const row of rows)
    if (!last.has(row.animalId) && isDay(row.milkEnd))
      last.set(row.animalId, { ...row, daysLeft: daysBetween(today, row.milkEnd) });
  return withNames(
    [...last.values()].sort((one, other) => one.daysLeft - other.daysLeft),
    open,
  );
}

/** The second doses due within so many days, a line for each product and day. */
export const redosesDue = (days = 7, open?: Db) => redosesFrom(todayIso(), days, open);

/**
 * A later dose of the same product takes an earlier one's place, in a group once most of them had it. Two of one day may be
 * one dose that two phones wrote down: the one that says nothing of a next takes no reminder away.
 */
const OUTDONE = `SELECT 1 FROM treatments AS later
  WHERE later.animalId = dose.animalId AND LOWER(TRIM(later.product)) = LOWER(TRIM(dose.product))
    AND IFNULL(later.headCount, 1) * 2 > IFNULL(dose.headCount, 1)
    AND (later.treatedAt, later.createdAt) > (dose.treatedAt, dose.createdAt)
    AND (later.treatedAt > dose.treatedAt OR COALESCE(later.redoseOn, '') <> '')`;

/** The same for the days from `from` on, also those that have passed. */
export async function redosesFrom(from: string, days: number, open?: Db): Promise<RedoseDue[]> {
  const today = todayIso();
  const rows = await select<{ product: string; redoseOn: string; animalId: string; animalTag: string; count: number }>(
    open,
    `SELECT product, redoseOn, animalId, animalTag, COUNT(*) AS count FROM treatments AS dose
     WHERE redoseOn BETWEEN ? AND ? AND ${IS_HERE} AND NOT EXISTS (${OUTDONE})
     GROUP BY redoseOn, product ORDER BY redoseOn, MIN(rowid)`,
    from,
    addDays(today, days),
  );
  return (await withNames(rows, open))
    .filter(({ redoseOn }) => isDay(redoseOn))
    .map(({ product, redoseOn, animalTag, count }) => ({
      product,
      who: count === 1 ? animalTag : `${count} animals`,
      redoseOn,
      daysLeft: daysBetween(today, redoseOn),
    }));
}
