import { todayIso } from '@/lib/base/days';
import { pack } from '@/lib/base/regions';
import { tbStatus } from '@/lib/store/health/tb';
import { lastOfEach, milkWithdrawals, withdrawalsHere } from '@/lib/store/health/withdrawals';
import { animalsHere, type AnimalRecord } from '@/lib/store/herd/animals';
import { driedOffTags, lastCalvings } from '@/lib/store/herd/breeding';
import { listFlock } from '@/lib/store/herd/flock';
import { upcomingGroupMoves } from '@/lib/store/herd/groups';
import { herdOf, type Herd } from '@/lib/store/herd/kinds';
import { weightTable } from '@/lib/store/herd/weighings';
import { ageChecks, ageMoves, type HerdHealth } from './health';
import { beefGroups, dairyGroups, sheepGroups, type HerdGroups } from './herdGroups';

export type HerdView = HerdGroups & { health: HerdHealth };

/** One herd as a whole: its groups and its health. */
export async function readHerd(herd: Herd): Promise<HerdView> {
  const members = (await animalsHere()).filter((animal) => herdOf(animal) === herd);
  const [groups, health] = await Promise.all([groupsOf(herd, members), healthOf(herd, members)]);
  return { ...groups, health };
}

async function groupsOf(herd: Herd, members: readonly AnimalRecord[]) {
  if (herd === 'beef') return beefGroups(members);
  if (herd === 'sheep') return sheepGroups(members, await listFlock());
  const [calvings, driedOff] = await Promise.all([lastCalvings(), driedOffTags()]);
  return dairyGroups(members, { lastCalvings: calvings, driedOff }, Date.now());
}

async function healthOf(herd: Herd, members: readonly AnimalRecord[]): Promise<HerdHealth> {
  const today = todayIso();
  const ids = new Set(members.map(({ id }) => id));
  const ours = ({ animalId }: { animalId: string }) => ids.has(animalId);
  const [withdrawals, moves, tb, milk] = await Promise.all([
    withdrawalsHere(),
    herd === 'beef' ? upcomingGroupMoves(30) : [],
    herd === 'sheep' ? null : tbStatus(14),
    herd === 'dairy' ? milkWithdrawals() : [],
  ]);
  return {
    withdrawals: lastOfEach(withdrawals).filter((one) => (herd === 'sheep' ? one.species === 'sheep' : ours(one))),
    checks: herd === 'beef' ? ageChecks(members, today) : [],
    moves: ageMoves(moves, members, today),
    // Where the region asks for no test, one that keeps cattle here still counts.
    tb: tb?.heldBy || pack().livestock.tbPreMovementDays !== null ? tb : null,
    milk, // all of it: a cow in the milking herd may be of a beef breed
  };
}

/** The mean of a herd's latest weights; null where nobody was weighed, or the weights can't be read. */
export async function averageKg(herd: Herd) {
  const weights = await weightTable('on_farm').catch(() => []);
  const latest = weights.filter(({ animal }) => herdOf(animal) === herd).map((row) => row.latest.kg);
  return latest.length ? Math.round(latest.reduce((sum, kg) => sum + kg, 0) / latest.length) : null;
}
