import { select } from '@/lib/store/db';
import { herdCounts, type AnimalRecord } from './animals';
import { herdOf, type Herd } from './kinds';

type HerdTotals = Record<Herd, number>;

/** The head on the farm, herd by herd; sheep are those tagged one by one and those counted in groups. */
export async function herdTotals(): Promise<HerdTotals> {
  const [cattle, { sheep }] = await Promise.all([
    select<Pick<AnimalRecord, 'sex' | 'breed'> & { head: number }>(
      undefined,
      `SELECT sex, breed, COUNT(*) AS head FROM animals WHERE status = 'on_farm' AND species = 'cattle'
       GROUP BY sex, breed`,
    ),
    herdCounts(),
  ]);
  const totals = { beef: 0, dairy: 0, sheep };
  for (const { head, ...animal } of cattle) totals[herdOf({ species: 'cattle', ...animal })] += head;
  return totals;
}
