import { addDays, daysBetween, isDay, todayIso } from '@/lib/base/days';
import { groupBy } from '@/lib/base/groupBy';
import { select, type Db } from '@/lib/store/db';
import type { AnimalSpecies } from '@/lib/store/herd/animals';
import { productKey } from './medicines';
import { isFlockDose, withNames, type TreatmentRecord } from './treatments';

type Given = Pick<TreatmentRecord, 'animalId' | 'animalTag' | 'headCount' | 'product' | 'withdrawalEnd'>;

export type MeatWithdrawal = Given & {
  species: AnimalSpecies;
  daysLeft: number;
  /** When the last one ends that may run in the same animals: nothing calls them clear before. */
  lastEnd: string;
};

export type MilkWithdrawal = Pick<TreatmentRecord, 'animalId' | 'animalTag' | 'product'> & {
  milkEnd: string;
  daysLeft: number;
};

/** Whether another may still run in the same animals when this one is over: nothing calls them clear by it then. */
export const mayBeOutlasted = ({ withdrawalEnd, lastEnd }: Pick<MeatWithdrawal, 'withdrawalEnd' | 'lastEnd'>) =>
  lastEnd > withdrawalEnd;

/** The first day on which an animal may go for slaughter: on the last one of its withdrawal it may not. */
export const clearFrom = (withdrawalEnd: string) => addDays(withdrawalEnd, 1);

/** Leaves out the animals treated that have died or left since. */
export const IS_HERE = `NOT EXISTS (SELECT id FROM animals WHERE id = animalId AND status <> 'on_farm')`;

/** Tells the treatments with a meat withdrawal: one of 0 days ends on the day that it began. */
export const HAS_WITHDRAWAL = 'withdrawalEnd > treatedAt';

/** The animals not yet clear for slaughter, up to and including the day that their withdrawal ends. */
export const activeWithdrawals = (open?: Db) => running(todayIso(), '', open);

/** Those that are on the farm. */
export const withdrawalsHere = (open?: Db) => withdrawalsFrom(todayIso(), open);

/** The same with those that have ended since `from`, whose days left are negative. */
export const withdrawalsFrom = (from: string, open?: Db) => running(from, `AND ${IS_HERE}`, open);

/**
 * Those that run on a day, which may lie ahead or back: what was given only later isn't among them. Nor is it asked who is
 * here: a sale may be written down after a list of the cattle register took the animal off.
 */
export const withdrawalsOn = (day: string, open?: Db) => running(day, 'AND treatedAt <= ?1', open);

type Line = Given & Pick<TreatmentRecord, 'id' | 'species'>;

/** The earliest end first. Each dose by number counts: it went into different sheep. */
async function running(from: string, where: string, open?: Db): Promise<MeatWithdrawal[]> {
  const today = todayIso();
  const lines = await select<Line>(
    open,
    `SELECT id, animalId, animalTag, headCount, species, product, withdrawalEnd FROM treatments
     WHERE withdrawalEnd >= ? AND ${HAS_WITHDRAWAL} ${where} ORDER BY withdrawalEnd`,
    from,
  );
  const dated = lines.filter(({ withdrawalEnd }) => isDay(withdrawalEnd));
  const lastEndOf = lastEnds(dated);
  const found = new Map<string, MeatWithdrawal>();
  for (const line of dated) {
    const { id, ...given } = line;
    const { animalId, withdrawalEnd, product } = given;
    const key = isFlockDose(line) ? id : [animalId, withdrawalEnd, product].join('\n');
    if (found.has(key)) continue;
    const species = isFlockDose(line) ? 'sheep' : (line.species ?? 'cattle');
    const daysLeft = daysBetween(today, withdrawalEnd);
    found.set(key, { ...given, species, daysLeft, lastEnd: lastEndOf(line) });
  }
  return withNames([...found.values()], open);
}

/** An animal, or a group of sheep in whatever letter case it was typed. */
const whose = ({ animalId }: Pick<TreatmentRecord, 'animalId'>) => animalId.toLowerCase();

/**
 * Nobody knows which sheep had a dose by number: a group is clear only when its last one is, and a sheep with a tag may have
 * had any of them. The lines come with the earliest end first.
 */
function lastEnds(lines: readonly Line[]) {
  const ends = new Map(lines.map((line) => [whose(line), line.withdrawalEnd]));
  const byNumber = lines.filter(isFlockDose).at(-1)?.withdrawalEnd ?? '';
  return (line: Line) => {
    const end = ends.get(whose(line))!;
    return line.species === 'sheep' && !isFlockDose(line) && byNumber > end ? byNumber : end;
  };
}

/**
 * Of each animal the last withdrawal: it is clear only once that has ended. Each dose by number stays. The list is one from
 * above, with the earliest end first.
 */
export function lastOfEach(running: readonly MeatWithdrawal[]) {
  const last = new Map(running.map((one) => [one.animalId, one]));
  return running.filter((one) => isFlockDose(one) || last.get(one.animalId) === one);
}

/** How many animals such a list is about: of a group one product went into different sheep, another into the same. */
export function headIn(running: readonly MeatWithdrawal[]) {
  const heads = (doses: typeof running) => doses.reduce((sum, { headCount }) => sum + (headCount ?? 1), 0);
  return [...groupBy(lastOfEach(running), whose).values()]
    .map((doses) => [...groupBy(doses, ({ product }) => productKey(product)).values()].map(heads))
    .reduce((sum, ofProducts) => sum + Math.max(...ofProducts), 0);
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
