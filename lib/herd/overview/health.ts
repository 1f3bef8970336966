import { addMonths, daysBetween, isDay } from '@/lib/base/days';
import type { TbStatus } from '@/lib/store/health/tb';
import { headIn, type MeatWithdrawal, type MilkWithdrawal } from '@/lib/store/health/withdrawals';
import { animalLabel, type AnimalRecord } from '@/lib/store/herd/animals';
import { BULL_MONTHS } from '@/lib/store/herd/deadlines';
import type { UpcomingMove } from '@/lib/store/herd/groups';
import { kindOf, type Herd } from '@/lib/store/herd/kinds';

/** What in one herd needs the farmer soon. */
export type HerdHealth = {
  /** Each animal's last one, and each dose to sheep counted by head. */
  withdrawals: MeatWithdrawal[];
  checks: AgeCheck[];
  moves: AgeMove[];
  /** Of all the farm's cattle; null for sheep, and where the region asks for no test and none keeps cattle here. */
  tb: TbStatus | null;
  milk: MilkWithdrawal[];
};

type Due = { animalId: string; tag: string; dueDate: string; daysLeft: number };
/** An animal that reaches an age by which it should be away, or has passed it. */
type AgeCheck = Due & { months: number };
type AgeMove = Due & { to: string };

/** Ages are checked for this many days before and after their day. */
const CHECK_DAYS = 60;
/** From here on a check is urgent. */
export const URGENT_DAYS = 14;

/** The beef cattle near the ages at which the law or the price asks for them to be gone; breeding stock stays. */
export const ageChecks = (members: readonly AnimalRecord[], today: string): AgeCheck[] =>
  members
    .flatMap((animal) => {
      const { id, dob, groupName } = animal;
      if (!isDay(dob) || groupName === 'Breeding' || kindOf(animal) === 'cow') return [];
      const ages = kindOf(animal) === 'bull' ? [BULL_MONTHS, 30, 36] : [30, 36];
      return ages.map((months) => {
        const dueDate = addMonths(dob, months);
        return { animalId: id, tag: animalLabel(animal), months, dueDate, daysLeft: daysBetween(today, dueDate) };
      });
    })
    .filter(({ daysLeft }) => Math.abs(daysLeft) <= CHECK_DAYS)
    .sort((a, b) => a.daysLeft - b.daysLeft);

/** What a step is called that waits for the farmer's say. */
const ASKED: Record<string, string> = {
  decision: 'Finish or keep to breed',
  decideSteer: 'Finishers (it asks you)',
  decideWean: 'Youngstock (it asks you)',
  decideStore: 'Store cattle (it asks you)',
};

export function ageMoves(moves: readonly UpcomingMove[], members: readonly AnimalRecord[], today: string): AgeMove[] {
  const byId = new Map(members.map((animal) => [animal.id, animal]));
  return moves.flatMap(({ id, to, dueDate }) => {
    const animal = byId.get(id);
    if (!animal) return [];
    const daysLeft = daysBetween(today, dueDate);
    return [{ animalId: id, tag: animalLabel(animal), to: ASKED[to] ?? to, dueDate, daysLeft }];
  });
}

/** The number on the herd's Health tile: of animals, however many lists they stand in. */
export function healthCount(herd: Herd, { withdrawals, checks, moves, tb, milk }: HerdHealth) {
  const held = new Set(withdrawals.map(({ animalId }) => animalId));
  const others = [...checks, ...moves, ...milk, ...((herd === 'beef' && tb?.runningOut) || [])];
  return headIn(withdrawals) + new Set(others.map(({ animalId }) => animalId).filter((id) => !held.has(id))).size;
}
