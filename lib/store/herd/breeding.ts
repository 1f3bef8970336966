import { tagKey, tagKeyOf } from '@/lib/base/compareTags';
import { addDays, isDay, todayIso } from '@/lib/base/days';
import { groupBy } from '@/lib/base/groupBy';
import { save, select, selectOne, write, type Db } from '@/lib/store/db';
import { idWith, nowIso } from '@/lib/store/ids';
import { takeRows } from '@/lib/store/pulled';
import { forgetRow, insertAll } from '@/lib/store/rows';
import { TABLES, type Row } from '@/lib/store/schema';
import type { AnimalRecord } from './animals';
import { cowStatus, type CowStatus } from './cowStatus';

export type BreedingKind = 'served' | 'scan' | 'heat' | 'dry_off' | 'tup_in' | 'tup_out' | 'flock_scan';
export type ServiceMethod = 'ai' | 'bull';
export type ScanResult = 'in_calf' | 'empty';

export type BreedingEvent = Row<
  'breeding',
  {
    species: AnimalRecord['species'];
    kind: BreedingKind;
    method: ServiceMethod | null;
    result: ScanResult | null;
  }
>;

/** What the `counts` of a tupping batch or of a flock scan hold, as JSON. */
export type BreedingCounts =
  { head: number; from: string | null } | { empty: number; singles: number; twins: number; triplets: number };

export const BREEDING_COLS = Object.keys(TABLES.breeding) as (keyof BreedingEvent)[];

export type NewBreeding = Pick<BreedingEvent, 'species' | 'kind' | 'happenedOn'> &
  Partial<Omit<BreedingEvent, 'createdAt'>>;

/** Records services, scans, heats and the rest: a whole list at once. */
export async function recordBreeding(events: readonly NewBreeding[], open?: Db) {
  if (!events.length) return;
  const createdAt = nowIso();
  const rows = events.map((event) => ({ ...event, id: event.id || idWith('br'), createdAt }));
  await save((db) => insertAll(db, 'breeding', rows), open);
}

export const removeBreeding = (recordId: string, open?: Db) => save((db) => forgetRow('breeding', recordId, db), open);

/** A cow's breeding records, latest first. */
export const breedingFor = (animalId: string) =>
  select<BreedingEvent>(
    undefined,
    'SELECT * FROM breeding WHERE animalId = ? ORDER BY happenedOn DESC, createdAt DESC',
    animalId,
  );

export const breedingForPush = async (open?: Db) => ({
  breeding: await select<BreedingEvent>(open, 'SELECT * FROM breeding ORDER BY happenedOn, createdAt'),
});

export const applyBreedingFromPull = ({ breeding }: { breeding?: unknown }, open?: Db) =>
  takeRows('breeding', breeding, open);

/** Empties the table on this phone only. */
export const clearBreeding = (open?: Db) => write((db) => db.run('DELETE FROM breeding'), open);

/** A cow calved last on the latest day of birth among the cattle that name her as their dam. */
const COW = `SELECT cow.*, (
    SELECT MAX(dob) FROM animals calf
    WHERE ${tagKeyOf('calf.damTag')} = ${tagKeyOf('cow.tag')} AND ${tagKeyOf('cow.tag')} <> ''
      AND calf.species = 'cattle' AND date(calf.dob) = calf.dob
  ) AS lastCalved FROM animals cow`;
type Cow = AnimalRecord & { lastCalved: string | null };

/** The day that each dam on the register last had a calf, by her tag as tags are compared. */
export async function lastCalvings(): Promise<Map<string, string>> {
  const dam = tagKeyOf('damTag');
  const rows = await select<{ dam: string; day: string }>(
    undefined,
    `SELECT ${dam} AS dam, MAX(dob) AS day FROM animals WHERE ${dam} <> '' AND date(dob) = dob GROUP BY ${dam}`,
  );
  return new Map(rows.map(({ dam, day }) => [dam, day]));
}

/** How every cow stands, and every heifer that is a year old or has records; newest on the register first. */
export async function herdBreeding(): Promise<CowStatus[]> {
  const here = `species = 'cattle' AND status = 'on_farm' AND sex = 'female'`;
  const [cows, events] = await Promise.all([
    select<Cow>(undefined, `${COW} WHERE ${here} ORDER BY createdAt DESC`),
    select<BreedingEvent>(
      undefined,
      `SELECT * FROM breeding WHERE animalId IN (SELECT id FROM animals WHERE ${here}) ORDER BY happenedOn, createdAt`,
    ),
  ]);
  const byCow = groupBy(events, ({ animalId }) => animalId);
  const yearAgo = addDays(todayIso(), -365);
  return cows
    .filter(({ id, femaleType, dob }) => byCow.has(id) || femaleType === 'cow' || (isDay(dob) && dob <= yearAgo))
    .map(({ lastCalved, ...cow }) => cowStatus(cow, byCow.get(cow.id) ?? [], lastCalved));
}

/** How one cow stands. */
export async function cowBreeding(animal: AnimalRecord): Promise<CowStatus> {
  const [cow, events] = await Promise.all([
    selectOne<Cow>(undefined, `${COW} WHERE id = ?`, animal.id),
    breedingFor(animal.id),
  ]);
  return cowStatus(animal, events.reverse(), cow?.lastCalved ?? null);
}

/** The tags of the cows that were dried off since they last calved, as tags are compared. */
export const driedOffTags = async (): Promise<Set<string>> => {
  const cows = await herdBreeding().catch(() => []);
  return new Set(cows.filter(({ driedOffOn }) => driedOffOn).map(({ animal }) => tagKey(animal.tag)));
};

/** The breed code of the sire of a calf born on a day, where its dam's last service before then names one. */
export async function sireBreedFor(damTag: string, day: string) {
  if (!tagKey(damTag)) return null;
  const service = await selectOne<{ sire: string | null }>(
    undefined,
    `SELECT sire FROM breeding WHERE ${tagKeyOf('animalTag')} = ? AND species = 'cattle' AND kind = 'served'
       AND happenedOn <= ? AND date(happenedOn) = happenedOn ORDER BY happenedOn DESC, createdAt DESC LIMIT 1`,
    tagKey(damTag),
    day,
  );
  return service?.sire && /^[A-Z]{2,4}$/.test(service.sire) ? service.sire : null;
}
