import { select, type Db } from '@/lib/store/db';
import type { AnimalSpecies } from './animals';
import { listFlock } from './flock';

/** The stock that move together: the animals of a species in one group, or a sheep group kept by head count. */
export type StockGroup = { key: string; label: string; kind: AnimalSpecies; count: number };

const FIRST = ['Breeding', 'Finishers', 'Store cattle', 'Youngstock', 'Calf'];

function rank({ kind, label }: StockGroup) {
  const place = FIRST.indexOf(label);
  return (kind === 'cattle' ? 0 : 100) + (place < 0 ? 50 : place);
}

/** All cattle groups, then all sheep groups. */
export async function listGroups(open?: Db): Promise<StockGroup[]> {
  const [animals, flock] = await Promise.all([
    select<{ species: AnimalSpecies; name: string; count: number }>(
      open,
      `SELECT species, IFNULL(groupName, '') AS name, COUNT(*) AS count FROM animals WHERE status = 'on_farm'
       GROUP BY species, name ORDER BY species, name`,
    ),
    listFlock(open).catch(() => []),
  ]);
  const listed = animals.map(({ species, name, count }) => ({
    key: `${species}:${name}`,
    label: name || (species === 'cattle' ? 'Cattle (no group)' : 'Sheep (no group)'),
    kind: species,
    count,
  }));
  const counted = flock
    .filter(({ headCount }) => headCount > 0)
    .map(({ id, name, headCount }) => ({ key: `flock:${id}`, label: name, kind: 'sheep' as const, count: headCount }));
  return [...listed, ...counted].sort((a, b) => rank(a) - rank(b));
}
