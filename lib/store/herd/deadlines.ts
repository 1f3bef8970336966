import { addDays, addMonths, daysBetween, isDay, todayHere, todayIso } from '@/lib/base/days';
import { pack } from '@/lib/base/regions';
import { select, selectOne } from '@/lib/store/db';
import { animalLabel, type AnimalRecord } from './animals';
import { herdOf } from './kinds';

/** An entire bull must be away by this age. */
export const BULL_MONTHS = 16;
/** Bulls and thirty-month cattle are listed from this many days before their day. */
export const AGE_WARNING_DAYS = 15;
const THIRTY_MONTHS = 30;

export type DeadlineKind = 'passport' | 'bull_16' | 'thirty_month' | 'finishing' | 'tb';

/** One row of a list of what falls due for an animal; `daysLeft` is negative once it is overdue. */
export type Deadline = Pick<AnimalRecord, 'breed' | 'sex'> & {
  animalId: string;
  tag: string; // the animal's label
  kind: DeadlineKind;
  daysLeft: number;
  dueDate: string;
};

/** What a deadline is made from. */
export type Aging = Pick<AnimalRecord, 'id' | 'tag' | 'damTag' | 'sex' | 'breed' | 'dob' | 'maleType'>;
export const AGING = 'id, tag, damTag, sex, breed, dob, maleType';

/** The deadlines that follow from each animal's day of birth, first due first; none without one. */
export const deadlinesOf = (
  animals: readonly Aging[],
  kind: DeadlineKind,
  dueDay: (dob: string, animal: Aging) => string,
  today: string,
): Deadline[] =>
  animals
    .flatMap((animal) => {
      if (!isDay(animal.dob)) return [];
      const dueDate = dueDay(animal.dob, animal);
      const { id: animalId, breed, sex } = animal;
      return [{ animalId, tag: animalLabel(animal), kind, daysLeft: daysBetween(today, dueDate), dueDate, breed, sex }];
    })
    .sort((one, other) => one.daysLeft - other.daysLeft);

const CATTLE_HERE = `SELECT ${AGING} FROM animals WHERE species = 'cattle' AND status = 'on_farm'`;

export const NO_PASSPORT = `COALESCE(passportAppliedAt, '') = ''`;

/** Tells the cattle whose birth is to be registered from here: those bought in came with that done. */
export const UNREGISTERED = `dob <> '' AND COALESCE(arrivedOn, '') = '' AND ${NO_PASSPORT}`;

/** The cattle whose passport has yet to be applied for, however far off or overdue. */
export async function passportDeadlines(): Promise<Deadline[]> {
  const cattle = await select<Aging>(undefined, `${CATTLE_HERE} AND ${UNREGISTERED}`);
  return deadlinesOf(cattle, 'passport', (dob) => addDays(dob, pack().livestock.passportDays), todayIso());
}

/** The entire bulls that must soon be away, and those that should have gone. */
export const bullDeadlines = (days = AGE_WARNING_DAYS) =>
  ageDeadlines('bull_16', BULL_MONTHS, days, `maleType = 'bull'`);

/** The beef cattle that will soon be thirty months old, and those that are. */
export async function thirtyMonthDeadlines(days = AGE_WARNING_DAYS) {
  const cattle = await ageDeadlines('thirty_month', THIRTY_MONTHS, days, `femaleType IS NOT 'cow'`);
  return cattle.filter(({ sex, breed }) => herdOf({ species: 'cattle', sex, breed }) === 'beef');
}

async function ageDeadlines(kind: DeadlineKind, months: number, days: number, which: string) {
  const today = todayIso();
  const bornBy = addMonths(addDays(today, days), -months); // never too early, but up to three days late
  const cattle = await select<Aging>(
    undefined,
    `${CATTLE_HERE} AND dob <= ? AND ${which} AND groupName IS NOT 'Breeding'`,
    bornBy,
  );
  const deadlines = deadlinesOf(cattle, kind, (dob) => addMonths(dob, months), today);
  return deadlines.filter(({ daysLeft }) => daysLeft <= days);
}

/** Stock may move off again on the day `until`. */
export type Standstill = { until: string; daysLeft: number; cause: string };

/** The standstill of a day: what the latest arrival of any stock by then started, while it lasts. */
export async function currentStandstill(day = todayHere()): Promise<Standstill | null> {
  const days = pack().livestock.standstillDays?.cattle;
  if (!days) return null;
  const arrival = await selectOne<{ happenedAt: string; details: string }>(
    undefined,
    `SELECT happenedAt, details FROM events WHERE type = 'movement_on' AND date(happenedAt) = happenedAt
       AND happenedAt <= ?
     ORDER BY happenedAt DESC LIMIT 1`,
    day,
  );
  if (!arrival) return null;
  const until = addDays(arrival.happenedAt, days);
  const daysLeft = daysBetween(day, until);
  return daysLeft > 0 ? { until, daysLeft, cause: arrival.details } : null;
}
