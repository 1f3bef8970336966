import { lastOfEach, withdrawalsHere } from '@/lib/store/health/withdrawals';
import { animalsHere, type AnimalRecord } from '@/lib/store/herd/animals';
import { FLOCK_GROUPS, listFlock, type FlockGroupRecord } from '@/lib/store/herd/flock';
import { usualGroup, type GroupEntry } from './herdGroups';

/** The sheep on the farm by group, and those that are in a withdrawal. */
export async function readFlock() {
  const [flock, animals, withdrawals] = await Promise.all([listFlock(), animalsHere(), withdrawalsHere()]);
  const groups = flockGroups(
    flock,
    animals.filter(({ species }) => species === 'sheep'),
  );
  return {
    groups,
    total: groups.reduce((sum, { count }) => sum + count, 0),
    withdrawals: lastOfEach(withdrawals).filter(({ species }) => species === 'sheep'),
  };
}

/** The usual groups are there with nobody in them; any other name only while it has sheep. */
export function flockGroups(
  flock: readonly Pick<FlockGroupRecord, 'name' | 'headCount'>[],
  tagged: readonly Pick<AnimalRecord, 'groupName'>[],
): GroupEntry[] {
  const counts = new Map<string, number>(FLOCK_GROUPS.map((group) => [group, 0]));
  const add = (group: string, count: number) => counts.set(group, (counts.get(group) ?? 0) + count);
  for (const { name, headCount } of flock) add(usualGroup(name) ?? name, headCount);
  for (const { groupName } of tagged) add(usualGroup(groupName) ?? 'Tagged', 1);
  return [...counts]
    .map(([group, count]) => ({ group, count }))
    .filter(({ group, count }) => count > 0 || usualGroup(group));
}
