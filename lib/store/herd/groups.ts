import { addDays, addMonths, isDay, todayIso } from '@/lib/base/days';
import { groupBy } from '@/lib/base/groupBy';
import { arrival } from '@/lib/store/arrival';
import { select, write, type Db } from '@/lib/store/db';
import { hostDay } from '@/lib/store/hostClock';
import { meta } from '@/lib/store/meta';
import { updateAll } from '@/lib/store/rows';
import { bornBy, monthsOld } from './ages';
import { animalLabel, type AnimalRecord } from './animals';
import { AGING, BULL_MONTHS, deadlinesOf, type Aging, type Deadline } from './deadlines';
import type { AnimalEvent } from './events';
import { recordMoves, type GroupMove } from './groupMoves';
import { groupRules, type GroupMoveKind, type GroupRules } from './groupRules';
import { GROUPS, LADDER, type CattleGroup, type Rung } from './ladder';
import { finishAge, nextGroup, rungOf, type Climber } from './nextGroup';

export { GROUPS, LADDER, nextGroup, type CattleGroup, type GroupMove };

const CATTLE_HERE = `FROM animals WHERE species = 'cattle' AND status = 'on_farm'`;

/** The cattle that may still go up: none that breed, and none at the top. */
const climbers = (open?: Db) =>
  select<Climber>(
    open,
    `SELECT ${AGING}, groupName ${CATTLE_HERE} AND dob IS NOT NULL
     AND COALESCE(groupName, '') NOT IN ('Breeding', 'Finishers')`,
  );

type Due = Climber & { to: Rung };

/**
 * Whether no cattle may move by themselves: as long as the farm's first records come in, since its rules may come after
 * its cattle, and on a phone whose day isn't the service host's. On a farm with several phones that has to be known first:
 * what a wrong clock moved up would be so on all of them.
 */
async function isHeld(today: string, open?: Db) {
  if (await arrival(open)) return true;
  const day = hostDay();
  return day ? day !== today : !!(await meta('farmCode', open));
}

/** The cattle that are old enough for the next group, and which. */
async function dueUp(today: string, open?: Db) {
  const rules = await groupRules(open);
  return (await climbers(open)).flatMap((animal): Due[] => {
    const to = nextGroup(animal, rules, today);
    return to ? [{ ...animal, to }] : [];
  });
}

/** The cattle that will move as soon as `advanceGroups` is asked. */
export async function aboutToMove() {
  const today = todayIso();
  const due = (await isHeld(today)) ? [] : await dueUp(today);
  return due.filter(({ groupName }) => groupName).map(({ id }) => ({ animalId: id }));
}

/**
 * Moves cattle up the ladder as their age and the farm's rules have it, and gives the moves. One that had no group gets
 * its first in silence.
 */
export const advanceGroups = (open?: Db) =>
  write(async (db) => {
    const today = todayIso();
    if (await isHeld(today, db)) return [];
    const due = await dueUp(today, db);
    for (const [groupName, those] of groupBy(due, ({ to }) => to)) {
      const ids = those.map(({ id }) => id);
      await updateAll(db, 'animals', ids, { groupName });
    }
    const moves = due.flatMap(({ id, tag, damTag, breed, dob, groupName: from, to }) =>
      from && dob ? [{ animalId: id, tag, damTag, breed, from, to, months: monthsOld(dob, today) }] : [],
    );
    await recordMoves(moves, today, db);
    return moves.map(({ damTag: _, ...move }): GroupMove => move);
  }, open);

/** The cattle of one group born by a day, where the farm's rule leaves their next step to the farmer. */
async function awaiting(kind: GroupMoveKind, which: string, born: (rules: GroupRules, today: string) => string[]) {
  const rules = await groupRules();
  if (rules.moves[kind] === 'auto') return [];
  const sql = `SELECT * ${CATTLE_HERE} AND date(dob) = dob AND ${which}`;
  return select<AnimalRecord>(undefined, sql, ...born(rules, todayIso()));
}

export const heifersAwaitingDecision = () =>
  awaiting(
    'heifer',
    `groupName = 'Store cattle' AND sex = 'female' AND femaleType IS NOT 'cow' AND dob <= ?`,
    ({ finish }, today) => [bornBy(today, finish.female)],
  );

export const steersAwaitingDecision = () =>
  awaiting(
    'steer',
    `groupName = 'Store cattle' AND sex = 'male' AND dob <= IIF(maleType = 'bull', ?, ?)`,
    ({ finish }, today) => [bornBy(today, Math.min(finish.male, BULL_MONTHS)), bornBy(today, finish.male)],
  );

export const youngstockToStore = () =>
  awaiting('store', `groupName = 'Youngstock' AND dob <= ?`, ({ storeMonths }, today) => [bornBy(today, storeMonths)]);

export const calvesToWean = () =>
  awaiting('wean', `groupName = 'Calf' AND dob <= ?`, ({ weanWeeks }, today) => [addDays(today, -weanWeeks * 7)]);

/** What a step is called where the farmer decides. */
export type MoveDecision = 'decision' | 'decideSteer' | 'decideWean' | 'decideStore';

export type UpcomingMove = {
  id: string; // the animal's
  tag: string; // its label
  breed: string | null;
  to: CattleGroup | MoveDecision;
  dueDate: string;
};

/** The steps up that fall due after today and within so many days, first due first. */
function upcomingMoves(animals: readonly Climber[], rules: GroupRules, today: string, days: number) {
  const horizon = addDays(today, days);
  const { moves } = rules;
  return animals
    .flatMap((animal): UpcomingMove[] => {
      const { id, breed, dob, groupName } = animal;
      const tag = animalLabel(animal);
      if (!isDay(dob)) return [];
      const [finishRule, finishName] =
        animal.sex === 'male' ? ([moves.steer, 'decideSteer'] as const) : ([moves.heifer, 'decision'] as const);
      const steps = [
        ['Youngstock', () => addDays(dob, rules.weanWeeks * 7), moves.wean, 'decideWean'],
        ['Store cattle', () => addMonths(dob, rules.storeMonths), moves.store, 'decideStore'],
        ['Finishers', () => addMonths(dob, finishAge(animal, rules.finish)), finishRule, finishName],
      ] as const;
      const rung = rungOf(groupName);
      return steps
        .filter(([group]) => rungOf(group) > rung)
        .map(([group, due, rule, name]) => ({ id, tag, breed, to: rule === 'ask' ? name : group, dueDate: due() }))
        .filter(({ dueDate }) => dueDate > today && dueDate <= horizon);
    })
    .sort((one, other) => (one.dueDate < other.dueDate ? -1 : one.dueDate > other.dueDate ? 1 : 0));
}

export const upcomingGroupMoves = async (days = 120, today = todayIso()) =>
  upcomingMoves(await climbers(), await groupRules(), today, days);

/** The moves up of the last days, newest first. */
export const recentGroupMoves = (days = 7) =>
  select<AnimalEvent>(
    undefined,
    `SELECT * FROM events WHERE type = 'group_move' AND happenedAt >= ? ORDER BY createdAt DESC`,
    addDays(todayIso(), -days),
  );

/** The males that nobody has said are bulls or steers, and the females that may be cows or heifers. */
export const cattleNeedingType = () =>
  select<AnimalRecord>(
    undefined,
    `SELECT * ${CATTLE_HERE} AND ((sex = 'male' AND COALESCE(maleType, '') = '')
       OR (sex = 'female' AND COALESCE(femaleType, '') = '')) ORDER BY dob`,
  );

export const malesNeedingType = () =>
  select<AnimalRecord>(
    undefined,
    `SELECT * ${CATTLE_HERE} AND sex = 'male' AND COALESCE(maleType, '') = '' AND groupName IS NOT 'Breeding'
     ORDER BY dob`,
  );

export type GroupCount = { group: CattleGroup; count: number };

/** The head in each cattle group, without those that are empty. */
export async function groupCounts(): Promise<GroupCount[]> {
  const counted = await select<GroupCount>(
    undefined,
    `SELECT groupName AS "group", COUNT(*) AS count ${CATTLE_HERE} GROUP BY groupName`,
  );
  return GROUPS.flatMap((group) => counted.filter((row) => row.group === group));
}

export type AgeProfile = { under12: number; mid: number; over30: number };

const MONTH_MS = 30.44 * 86_400_000;

/** How many cattle are under 12 months old, over 30, or between; one without a day of birth counts between. */
export async function cattleAgeProfile(now = Date.now()): Promise<AgeProfile> {
  const cattle = await select<{ dob: string | null }>(undefined, `SELECT dob ${CATTLE_HERE}`);
  const profile = { under12: 0, mid: 0, over30: 0 };
  for (const { dob } of cattle) {
    const months = isDay(dob) ? (now - Date.parse(dob)) / MONTH_MS : 12;
    profile[months < 12 ? 'under12' : months < 30 ? 'mid' : 'over30'] += 1;
  }
  return profile;
}

/** The males that reach their finishing age within so many days. */
export async function closeToFinishing(days = 30): Promise<Deadline[]> {
  const { finish } = await groupRules();
  const males = (await climbers()).filter(({ sex }) => sex === 'male');
  const dueDay = (dob: string, animal: Aging) => addMonths(dob, finishAge(animal, finish));
  return deadlinesOf(males, 'finishing', dueDay, todayIso()).filter(
    ({ daysLeft }) => daysLeft >= 0 && daysLeft <= days,
  );
}
