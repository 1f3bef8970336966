import { select, type Db } from '@/lib/store/db';
import type { AnimalSpecies } from './animals';
import { listFlock } from './flock';

/** The stock that move together: the animals of a species in one group, or a sheep group kept by head count. */
export type StockGroup = { key: string; label: string; kind: AnimalSpecies; count: number };

/** Breeding 30 */
export const withHead = (label: string, head: number) => `${label} ${head}`;

const FIRST = ['Breeding', 'Finishers', 'Store cattle', 'Youngstock', 'Calf'];

function rank({ kind, label }: StockGroup) {
  const place = FIRST.indexOf(label);
  return (kind === 'cattle' ? 0 : 100) + (place < 0 ? 50 : place);
}

const labelOf = (species: AnimalSpecies, name: string) =>
  name || (species === 'cattle' ? 'Cattle (no group)' : 'Sheep (no group)');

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
    label: labelOf(species, name),
    kind: species,
    count,
  }));
  const counted = flock
    .filter(({ headCount }) => headCount > 0)
    .map(({ id, name, headCount }) => ({ key: `flock:${id}`, label: name, kind: 'sheep' as const, count: headCount }));
  return [...listed, ...counted].sort((a, b) => rank(a) - rank(b));
}

/** Tagged sheep and others that are only counted may go by one name, and be in two places: so the tagged ones are called that. */
export function namedApart(groups: readonly StockGroup[]): StockGroup[] {
  const isCounted = ({ key }: StockGroup) => key.startsWith('flock:');
  const nameOf = ({ label }: StockGroup) => label.toLowerCase();
  const counted = new Set(groups.filter(isCounted).map(nameOf));
  return groups.map((group) =>
    group.kind === 'sheep' && !isCounted(group) && counted.has(nameOf(group))
      ? { ...group, label: `${group.label} (tagged)` }
      : group,
  );
}

/** The name of a group that may have no animals now, as its key tells it. */
export async function groupLabel(key: string, open?: Db) {
  const [of, ...words] = key.replace(/^left:/, '').split(':'); // an older version's, once others had joined the group
  const name = words.join(':');
  if (of !== 'flock') return labelOf(of === 'cattle' ? 'cattle' : 'sheep', name);
  return (await listFlock(open)).find(({ id }) => id === name)?.name ?? 'Sheep';
}
