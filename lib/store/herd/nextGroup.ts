import { isDay } from '@/lib/base/days';
import { daysOld, monthsOld } from './ages';
import type { AnimalRecord } from './animals';
import { BULL_MONTHS, type Aging } from './deadlines';
import type { FinishAges, GroupRules } from './groupRules';
import { LADDER, type Rung } from './ladder';

/** What is needed of an animal to say where it stands. */
export type Climber = Aging & Pick<AnimalRecord, 'groupName'>;

/** Its place on the ladder; below all where it has no group, or another. */
export const rungOf = (group: string | null) => LADDER.indexOf(group as Rung);

/** The age in months at which an animal is to finish. */
export const finishAge = ({ sex, maleType }: Pick<Climber, 'sex' | 'maleType'>, finish: FinishAges) => {
  if (sex !== 'male') return finish.female;
  return maleType === 'bull' ? Math.min(finish.male, BULL_MONTHS) : finish.male;
};

/** The group that an animal's age gives it. */
function targetGroup(animal: Climber, dob: string, rules: GroupRules, today: string): Rung {
  const months = monthsOld(dob, today);
  if (daysOld(dob, today) < rules.weanWeeks * 7) return 'Calf';
  if (months < rules.storeMonths) return 'Youngstock';
  return months < finishAge(animal, rules.finish) ? 'Store cattle' : 'Finishers';
}

/** The group that an animal moves up to by itself today, if it does. */
export function nextGroup(animal: Climber, rules: GroupRules, today: string): Rung | null {
  if (!isDay(animal.dob)) return null;
  const { moves } = rules;
  let target = targetGroup(animal, animal.dob, rules, today);
  if (target === 'Finishers' && moves[animal.sex === 'male' ? 'steer' : 'heifer'] === 'ask') target = 'Store cattle';
  if (animal.groupName === 'Calf' && moves.wean === 'ask') return null;
  if (animal.groupName === 'Youngstock' && moves.store === 'ask') return null;
  return rungOf(target) > rungOf(animal.groupName) ? target : null;
}
