import { daysBetween } from '@/lib/base/days';
import { groupBy } from '@/lib/base/groupBy';
import { pack } from '@/lib/base/regions';
import { select, type Db } from '@/lib/store/db';
import { nowIso } from '@/lib/store/ids';
import type { AnimalStatus } from './animals';
import type { AnimalEvent } from './events';

/**
 * Where an animal is follows from its deaths and moves: the latest day decides, and a dead one stays dead. What a list of
 * the cattle register said holds only until somebody says more.
 */

const UNWRITTEN = 'arrival-';

/** Whether nobody wrote an arrival down here: a list has it, so it is neither owed to anybody nor a mistake of the farmer's. */
export const isUnwritten = ({ id }: Pick<AnimalEvent, 'id'>) => id.startsWith(UNWRITTEN);

/** Such an arrival as an event. */
export const unwrittenArrival = (animalId: string, happenedAt: string, createdAt = nowIso()): AnimalEvent => ({
  id: `${UNWRITTEN}${animalId}-${happenedAt}`,
  animalId,
  type: 'movement_on',
  happenedAt,
  details: 'Moved on',
  createdAt,
});

/**
 * Those of which the animals' own records alone know. One that was recorded here has a report, too, and that stays where the
 * event was taken back.
 */
const ARRIVALS = `SELECT '${UNWRITTEN}' || id || '-' || arrivedOn AS id, id AS animalId, 'movement_on' AS type,
    arrivedOn AS happenedAt, 'Moved on' AS details, createdAt
  FROM animals WHERE id IN (SELECT value FROM json_each(?1)) AND date(arrivedOn) = arrivedOn AND NOT EXISTS
    (SELECT 1 FROM events WHERE animalId = animals.id AND +type = 'movement_on' AND happenedAt = arrivedOn)
    AND NOT EXISTS (SELECT 1 FROM reports WHERE reports.id = animals.id || '-movement_on-' || arrivedOn)`;

/** The deaths and moves of animals by their days; those of one day in the order in which they were written down. */
export const comingsAndGoings = (animalIds: readonly string[], open?: Db) =>
  select<AnimalEvent>(
    open,
    `SELECT id, animalId, type, happenedAt, details, createdAt FROM
       (SELECT *, rowid AS nth FROM events WHERE animalId IN (SELECT value FROM json_each(?1))
          AND +type IN ('death', 'movement_off', 'movement_on')
        UNION ALL SELECT *, 0 FROM (${ARRIVALS}))
     ORDER BY happenedAt, createdAt, nth`,
    JSON.stringify(animalIds),
  );

/** An animal's record has room for one arrival: what nothing else tells of becomes an event before another takes its place. */
export const keepArrivals = (animalIds: readonly string[], db: Db) =>
  db.run(
    `INSERT OR IGNORE INTO events (id, animalId, type, happenedAt, details, createdAt) ${ARRIVALS}`,
    JSON.stringify(animalIds),
  );

/** What an event says where a list took the animal off. */
export const byList = (what: string) => `${what} — no longer on the ${pack().livestock.cattleRegister} herd export`;

/** Whether a list did: the event's day is then only that on which the list was read. */
export const isByList = ({ details }: Pick<AnimalEvent, 'details'>) =>
  /^(Died|Moved off) — no longer on the \S+ herd export$/.test(details);

/** Tells the same in SQL. */
export const BY_LIST = `details LIKE '% — no longer on the % herd export'`;

/** The one of its comings and goings that tells where an animal is. */
export function lastWord(events: readonly AnimalEvent[]) {
  const isLatest = ({ createdAt }: AnimalEvent) => events.every((other) => other.createdAt <= createdAt);
  const told = events.filter((event) => !isByList(event) || isLatest(event));
  const isDeath = ({ type }: AnimalEvent) => type === 'death';
  return told.findLast(isDeath) ?? events.findLast(isDeath) ?? told.at(-1);
}

/** Where its comings and goings leave an animal: on the farm, while it has none. */
export function statusAfter(events: readonly AnimalEvent[]): AnimalStatus {
  const type = lastWord(events)?.type;
  return type === 'death' ? 'dead' : type === 'movement_off' ? 'moved_off' : 'on_farm';
}

/** An animal that is home again within these days, as from a market, was never away: its assurance goes on. */
const DAYS_AWAY = 7;

/** The day since when an animal has been on the holding; null for one that was born there. */
export function arrivalAmong(events: readonly AnimalEvent[]) {
  const isHome = (back: AnimalEvent, before: readonly AnimalEvent[]) => {
    const left = before.findLast((event) => event.type === 'movement_off' && !isByList(event)); // a list knows no day
    return !isUnwritten(back) && !!left && daysBetween(left.happenedAt, back.happenedAt) <= DAYS_AWAY;
  };
  const came = events.findLast((event, i) => event.type === 'movement_on' && !isHome(event, events.slice(0, i)));
  return came?.happenedAt ?? null;
}

/**
 * Sets where the animals are, whatever was written down of them or taken back on any phone, and says how many that changed.
 * One that never moved stays where its record has it, unless it was gone by nothing but what is `untold` now. What was said of
 * an arrival tells nothing of a later one.
 */
export async function settle(
  animalIds: readonly string[],
  db: Db,
  untold: readonly Pick<AnimalEvent, 'animalId' | 'type'>[] = [],
) {
  if (!animalIds.length) return 0;
  const events = groupBy(await comingsAndGoings(animalIds, db), ({ animalId }) => animalId);
  const untoldOf = groupBy(untold, ({ animalId }) => animalId);
  const isBack = (id: string) => untoldOf.get(id)?.every(({ type }) => type !== 'movement_on');
  const animals = animalIds.map((id) => {
    const theirs = events.get(id) ?? [];
    return [id, theirs.length || isBack(id) ? statusAfter(theirs) : null, arrivalAmong(theirs)];
  });
  return db.run(
    `UPDATE animals SET status = COALESCE(value ->> 1, status), arrivedOn = value ->> 2,
       cameAssured = CASE WHEN value ->> 2 > COALESCE(arrivedOn, '') THEN NULL ELSE cameAssured END FROM json_each(?)
     WHERE animals.id = value ->> 0 AND (status, arrivedOn) IS NOT (COALESCE(value ->> 1, status), value ->> 2)`,
    JSON.stringify(animals),
  );
}

/** When each of the animals last came, of those that came after a day: to put them down as gone on it leaves them here. */
export async function arrivalsAfter(day: string, animalIds: readonly string[]): Promise<ReadonlyMap<string, string>> {
  const events = await comingsAndGoings(animalIds);
  const later = events.filter(({ type, happenedAt }) => type === 'movement_on' && happenedAt > day);
  return new Map(later.map(({ animalId, happenedAt }) => [animalId!, happenedAt]));
}
