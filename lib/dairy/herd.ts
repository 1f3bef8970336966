/*
 * Counts the dairy herd from two tables: the animals tell who is on the farm now and what calved,
 * the reports what died or left in the period, its first and last day included. A report counts
 * where its animal is dairy by id or by tag.
 */
import { tagKey } from '@/lib/base/compareTags';
import { select } from '@/lib/store/db';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { herdOf } from '@/lib/store/herd/kinds';
import type { RegulatoryReport } from '@/lib/store/herd/reports';

export type DairyHerd = {
  /** On the farm today, as are the youngstock. */
  cows: number;
  youngstock: number;
  /** In the period, as are all others. */
  calvings: number;
  deaths: number;
  sold: number;
};

const READ = ['id', 'tag', 'damTag', 'dob', 'sex', 'breed', 'species', 'status', 'femaleType'] as const;
type Cattle = Pick<AnimalRecord, (typeof READ)[number]>;
type Report = Pick<RegulatoryReport, 'animalId' | 'animalTag' | 'kind'>;

/** The dairy herd's numbers. */
export async function dairyHerd(from: string, to: string): Promise<DairyHerd> {
  const [cattle, reports] = await Promise.all([
    select<Cattle>(undefined, `SELECT ${READ.join(', ')} FROM animals WHERE species = 'cattle'`),
    select<Report>(
      undefined,
      `SELECT animalId, animalTag, kind FROM reports
       WHERE kind IN ('death', 'movement_off') AND substr(happenedAt, 1, 10) BETWEEN ? AND ?`,
      from,
      to,
    ),
  ]);
  const dairy = cattle.filter((animal) => herdOf(animal) === 'dairy');
  // Narrowed only for today's counts: animals that died or were sold must stay in the dairy list,
  // or their reports would match nothing.
  const here = dairy.filter(({ status }) => status === 'on_farm');
  const cows = here.filter(({ femaleType }) => femaleType === 'cow').length;

  // What has no tag yet is known by its id alone.
  const tags = new Set(dairy.map(({ tag }) => tagKey(tag)).filter(Boolean));
  const ids = new Set(dairy.map(({ id }) => id));
  const left = reports.filter(({ animalId, animalTag }) => ids.has(animalId ?? '') || tags.has(tagKey(animalTag)));

  const calvings = new Set<string>(); // twins are one
  // Goes through all the cattle, since a dairy cow's calf needn't be dairy itself. Two calves of
  // one dam born on 3 May make one entry; a calf without a birth date gets an empty day, which
  // sorts before the period.
  for (const { damTag, dob } of cattle) {
    const [dam, day] = [tagKey(damTag), dob?.slice(0, 10) ?? ''];
    if (tags.has(dam) && from <= day && day <= to) calvings.add(`${dam} ${day}`);
  }
  return {
    cows,
    youngstock: here.length - cows,
    calvings: calvings.size,
    deaths: left.filter(({ kind }) => kind === 'death').length,
    sold: left.filter(({ kind }) => kind === 'movement_off').length,
  };
}
