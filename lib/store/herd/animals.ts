import { tagKey, tagKeyOf } from '@/lib/base/compareTags';
import { todayIso } from '@/lib/base/days';
import { save, select, selectOne, write, type Db } from '@/lib/store/db';
import { insertAll, saveMany, update } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';
import { addEvent, newEvent } from './events';
import { openReport, openReports } from './reports';
import { keepArrivals, settle } from './whereabouts';

export type AnimalSpecies = 'cattle' | 'sheep';
export type AnimalSex = 'male' | 'female';
export type AnimalStatus = 'on_farm' | 'moved_off' | 'dead';
export type CattleKind = 'bull' | 'steer' | 'cow' | 'heifer';

export type AnimalRecord = Row<
  'animals',
  {
    species: AnimalSpecies;
    sex: AnimalSex | null;
    status: AnimalStatus;
    maleType: 'bull' | 'steer' | null;
    femaleType: 'cow' | 'heifer' | null;
  }
>;

/** What an animal is called on screen: its tag, or its mother's until it has one. */
export const animalLabel = ({ tag, damTag }: Pick<AnimalRecord, 'tag' | 'damTag'>) =>
  tag || (damTag ? `Untagged calf — dam ${damTag}` : 'Untagged calf');

/** "on farm", "moved off" */
export const statusLabel = (status: AnimalStatus) => status.replace('_', ' ');

/** Every animal there ever was, newest record first; with a search text those whose tag holds it. */
export const listAnimals = (search = '', open?: Db) =>
  search.trim()
    ? select<AnimalRecord>(
        open,
        `SELECT * FROM animals WHERE INSTR(${tagKeyOf('tag')}, ?) ORDER BY createdAt DESC`,
        tagKey(search),
      )
    : select<AnimalRecord>(open, 'SELECT * FROM animals ORDER BY createdAt DESC');

/** The animals on the farm, newest record first. */
export const animalsHere = (open?: Db) =>
  select<AnimalRecord>(open, `SELECT * FROM animals WHERE status = 'on_farm' ORDER BY createdAt DESC`);

export const cattleHere = async (open?: Db) => (await animalsHere(open)).filter(({ species }) => species === 'cattle');

/** The animals that came on a day, and weren't only home again. */
export const cameOn = (day: string, open?: Db) =>
  select<AnimalRecord>(open, 'SELECT * FROM animals WHERE arrivedOn = ?', day);

export const getAnimal = async (animalId: string, open?: Db) =>
  (await selectOne<AnimalRecord>(open, 'SELECT * FROM animals WHERE id = ?', animalId)) ?? null;

export const untaggedAnimals = (open?: Db) =>
  select<AnimalRecord>(open, `SELECT * FROM animals WHERE status = 'on_farm' AND tag = '' ORDER BY dob`);

/** An animal whose tag may be among arrivals by mistake. */
export type DoubtfulAnimal = Pick<AnimalRecord, 'id' | 'tag' | 'status'>;

/** The tags of dead animals, and of those whose move off is still to be reported, unless another with that tag lives. */
export const goneLately = () =>
  select<DoubtfulAnimal>(
    undefined,
    `SELECT id, tag, status FROM animals WHERE tag <> '' AND (status = 'dead' OR (status = 'moved_off' AND id IN
       (SELECT animalId FROM reports WHERE kind = 'movement_off' AND COALESCE(reportedAt, '') = '')))
       AND NOT EXISTS (SELECT 1 FROM animals other WHERE ${tagKeyOf('other.tag')} = ${tagKeyOf('animals.tag')}
         AND other.id <> animals.id AND other.status <> 'dead')`,
  );

/** The tagged cattle that were on the farm before a day: one that comes on after that may be on a list already. */
export const hereBefore = (day: string) =>
  select<DoubtfulAnimal>(
    undefined,
    `SELECT id, tag, status FROM animals
     WHERE status = 'on_farm' AND species = 'cattle' AND tag <> '' AND createdAt < ?1 AND COALESCE(arrivedOn, '') < ?1`,
    day,
  );

export type HerdCounts = { cattle: number; sheep: number };

/** The head on the farm; sheep are those tagged one by one and those counted in groups. */
export async function herdCounts(): Promise<HerdCounts> {
  const [animals, flock] = await Promise.all([
    select<{ species: string; head: number }>(
      undefined,
      `SELECT species, COUNT(*) AS head FROM animals WHERE status = 'on_farm' GROUP BY species`,
    ),
    selectOne<{ head: number }>(undefined, 'SELECT TOTAL(headCount) AS head FROM flock').catch(() => undefined),
  ]);
  const head = (species: AnimalSpecies) => animals.find((row) => row.species === species)?.head ?? 0;
  return { cattle: head('cattle'), sheep: head('sheep') + (flock?.head ?? 0) };
}

type NewMovement = { direction: 'on' | 'off'; place: string; date: string };

/**
 * Records that animals moved, and the report owed for each. None that is dead moves, and then nothing is recorded. A whole
 * herd takes as few statements as one animal.
 */
export const recordMovements = (ids: readonly string[], { direction, place, date }: NewMovement, open?: Db) =>
  save(async (db) => {
    const found = await db.all<AnimalRecord>(
      'SELECT * FROM animals WHERE id IN (SELECT value FROM json_each(?))',
      JSON.stringify(ids),
    );
    const dead = found.find(({ status }) => status === 'dead');
    if (dead) throw new Error(`${animalLabel(dead)} is dead`);

    const off = direction === 'off';
    const what = { kind: off ? 'movement_off' : 'movement_on', happenedAt: date, place } as const;
    const details = `${off ? 'Moved off to' : 'Moved on from'} ${place}`;
    const events = ids.map((animalId) => newEvent({ animalId, type: what.kind, happenedAt: date, details }));
    await insertAll(db, 'events', events);
    if (!off) await keepArrivals(ids, db);
    await settle(ids, db);

    const known = new Map(found.map((animal) => [animal.id, animal]));
    await openReports(
      db,
      ids.map((animalId) => ({ ...what, animalId, animalTag: nameOf(known.get(animalId), animalId) })),
    );
  }, open);

export const recordMovement = ({ animalId, ...movement }: NewMovement & { animalId: string }, open?: Db) =>
  recordMovements([animalId], movement, open);

/** Records a death and the report owed for it. */
export const recordDeath = (
  { animalId, date, note }: { animalId: string; date: string; note?: string | null },
  open?: Db,
) =>
  save(async (db) => {
    await addEvent(db, { animalId, type: 'death', happenedAt: date, details: note || 'Died on farm' });
    const animal = await getAnimal(animalId, db);
    await settle([animalId], db);
    await openReport(db, { animalId, animalTag: nameOf(animal, animalId), kind: 'death', happenedAt: date });
  }, open);

const nameOf = (animal: AnimalRecord | null | undefined, animalId: string) => (animal ? animalLabel(animal) : animalId);

/** Writes down that the passport was applied for today. Gives no notice. */
export const markPassportApplied = (animalId: string, open?: Db) =>
  write((db) => update(db, 'animals', animalId, { passportAppliedAt: todayIso() }), open);

const set = (animalId: string, change: Partial<AnimalRecord>, open?: Db) =>
  save((db) => update(db, 'animals', animalId, change), open);

/** Changes every listed animal at once, and says how many ids it was given. */
const setMany = (ids: readonly string[], change: Partial<AnimalRecord>, open?: Db) =>
  saveMany('animals', ids, change, open);

export const setBreed = (animalId: string, breed: string, open?: Db) => set(animalId, { breed }, open);

type MaleType = NonNullable<AnimalRecord['maleType']>;
type FemaleType = NonNullable<AnimalRecord['femaleType']>;

export const setTag = (animalId: string, tag: string, open?: Db) =>
  set(animalId, { tag: tag.trim().toUpperCase() }, open);

export const setAnimalGroup = (animalId: string, groupName: string | null, open?: Db) =>
  setAnimalGroupMany([animalId], groupName, open);

export const setAnimalGroupMany = (ids: readonly string[], groupName: string | null, open?: Db) =>
  setMany(ids, { groupName: groupName || null }, open);

export const setMaleType = (animalId: string, maleType: MaleType, open?: Db) => set(animalId, { maleType }, open);

export const setMaleTypeMany = (ids: readonly string[], maleType: MaleType, open?: Db) =>
  setMany(ids, { maleType }, open);

export const setFemaleType = (animalId: string, femaleType: FemaleType, open?: Db) =>
  set(animalId, { femaleType }, open);

export const setFemaleTypeMany = (ids: readonly string[], femaleType: FemaleType, open?: Db) =>
  setMany(ids, { femaleType }, open);

export const setPurchasePriceMany = async (ids: readonly string[], purchasePrice: number, open?: Db) =>
  void (await setMany(ids, { purchasePrice }, open));
