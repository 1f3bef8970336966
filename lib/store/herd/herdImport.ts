import { tagKey, tagKeyOf } from '@/lib/base/compareTags';
import { isDay, todayIso } from '@/lib/base/days';
import { groupBy } from '@/lib/base/groupBy';
import { isWholeTag } from '@/lib/base/tags';
import { save, select, write, type Db } from '@/lib/store/db';
import { nowIso } from '@/lib/store/ids';
import { forgetRow, insertAll, insertIfNew } from '@/lib/store/rows';
import { animalsHere, type AnimalRecord } from './animals';
import { newEvent } from './events';
import { goneByList } from './mayLeave';
import { idsFromTags } from './tagIds';
import { byList, comingsAndGoings, isByList, keepArrivals, settle, unwrittenArrival } from './whereabouts';

/** An animal of a list from outside: the cattle register's, a read herd list, or arrivals of a movement. */
export type IncomingAnimal = Pick<AnimalRecord, 'tag'> & {
  [Column in 'species' | 'sex' | 'dob' | 'breed' | 'damTag' | 'maleType' | 'femaleType']?: AnimalRecord[Column] | null;
} & {
  /** The day it came onto the holding. */
  movedOn?: string | null;
  cameAssured?: boolean | null;
  /** Some lists hold it; the register has no place for it. */
  sire?: string | null;
};

/** What a list has that the register lacks, and the cattle on the farm that it doesn't hold. */
export type HerdDifferences<Incoming extends IncomingAnimal = IncomingAnimal> = {
  toAdd: Incoming[];
  gone: AnimalRecord[];
  /** The animals that both have, the list under another tag. */
  otherTags: OtherTag[];
};

/** An animal of the register with its tag on the list. Of twins it is either's: nothing tells which is which. */
export type OtherTag = { animal: AnimalRecord; listed: string[] };

/** The note of an import begins with this; the animal's tag follows. */
export const IMPORTED = 'Imported to register — ';

export type ImportCounts = { added: number; skipped: number };

const dayOrNull = (day?: string | null) => (isDay(day) ? day : null);

/** Adds the animals whose tags the register doesn't hold. One with a day of birth is taken to have its passport. */
export const importAnimals = (animals: readonly IncomingAnimal[], open?: Db): Promise<ImportCounts> =>
  save(async (db) => {
    const missing = new Set(await notOnRegister(animals, db));
    const idFor = await idsFromTags([...missing], db);
    const today = todayIso();
    const createdAt = nowIso();
    const added = animals.flatMap((animal): AnimalRecord[] => {
      const key = tagKey(animal.tag);
      if (!missing.delete(key)) return []; // known, empty, or earlier in this list
      const dob = dayOrNull(animal.dob);
      return [
        {
          id: idFor(key),
          tag: animal.tag.trim().toUpperCase(),
          species: animal.species || 'cattle',
          sex: animal.sex || null,
          dob,
          breed: animal.breed || null,
          damTag: animal.damTag || null,
          status: 'on_farm',
          passportAppliedAt: dob && today,
          createdAt,
          groupName: null,
          maleType: animal.maleType || null,
          femaleType: animal.femaleType || null,
          arrivedOn: dayOrNull(animal.movedOn),
          cameAssured: animal.cameAssured == null ? null : Number(animal.cameAssured),
          purchasePrice: null,
        },
      ];
    });
    await insertAll(db, 'animals', added);
    await insertAll(
      db,
      'events',
      added.map((animal) => ({
        ...newEvent({
          animalId: null,
          type: 'note',
          happenedAt: today,
          details: IMPORTED + animal.tag,
        }),
        id: `import-${animal.id}`,
      })),
      'INSERT OR IGNORE', // the animal may be gone and its note still here
    );
    return { added: added.length, skipped: animals.length - added.length };
  }, open);

const keysOf = (animals: readonly IncomingAnimal[]) =>
  JSON.stringify(animals.map(({ tag }) => tagKey(tag)).filter(Boolean));

/** The tags of a list that no animal on the register has, whatever became of it. */
const notOnRegister = async (animals: readonly IncomingAnimal[], open?: Db) => {
  const missing = await select<{ tag: string }>(
    open,
    `SELECT value AS tag FROM json_each(?)
     WHERE NOT EXISTS (SELECT 1 FROM animals WHERE ${tagKeyOf('animals.tag')} = value)`,
    keysOf(animals),
  );
  return missing.map(({ tag }) => tag);
};

/** The cattle on the farm that a list doesn't hold. */
export const missingFromExport = (animals: readonly IncomingAnimal[], open?: Db) =>
  select<AnimalRecord>(
    open,
    `SELECT * FROM animals WHERE species = 'cattle' AND status = 'on_farm' AND ${tagKeyOf('tag')} <> ''
       AND ${tagKeyOf('tag')} NOT IN (SELECT value FROM json_each(?))`,
    keysOf(animals),
  );

/** Its mother and day of birth tell an animal whatever its tag; '' where one of them isn't known. */
function birthOf({ damTag, dob }: Pick<IncomingAnimal, 'damTag' | 'dob'>) {
  const dam = tagKey(damTag);
  return isDay(dob) && isWholeTag(dam) ? `${dam} ${dob}` : '';
}

/** What differs. An animal that the register has under another tag, or still without one, is neither new nor gone. */
export async function bcmsDifferences<Incoming extends IncomingAnimal>(
  animals: readonly Incoming[],
  open?: Db,
): Promise<HerdDifferences<Incoming>> {
  const missing = new Set(await notOnRegister(animals, open));
  const unknown = animals.filter(({ tag }) => missing.has(tagKey(tag)));
  const births = groupBy(unknown, birthOf);
  const listed = new Set(animals.map(({ tag }) => tagKey(tag)).filter(Boolean));
  const known = (await bornAs([...births.keys()], open)).filter(({ tag }) => !listed.has(tagKey(tag)));
  const knownIds = new Set(known.map(({ id }) => id));
  const knownBirths = new Set(known.map(birthOf));
  return {
    toAdd: unknown.filter((animal) => !knownBirths.has(birthOf(animal))),
    gone: (await missingFromExport(animals, open)).filter(({ id }) => !knownIds.has(id)),
    otherTags: known.map((animal) => ({ animal, listed: births.get(birthOf(animal))!.map(({ tag }) => tag) })),
  };
}

/** The cattle of such births, also those that have left: a list may name them for days yet. */
const bornAs = (births: readonly string[], open?: Db) =>
  select<AnimalRecord>(
    open,
    `SELECT animals.* FROM json_each(?) JOIN animals ON ${tagKeyOf('damTag')} = value ->> 0 AND dob = value ->> 1
     WHERE species = 'cattle'`,
    JSON.stringify(births.filter(Boolean).map((birth) => birth.split(' '))),
  );

const WITH_BLANKS = `species = 'cattle' AND (COALESCE(sex, '') = '' OR COALESCE(breed, '') = ''
  OR COALESCE(damTag, '') = '' OR (date(dob) = dob) IS NOT TRUE)`;

type Details = Pick<AnimalRecord, 'sex' | 'dob' | 'breed' | 'damTag'>;

/** The details that an animal lacks and the list has. */
function filledBlanks(animal: Details, incoming: IncomingAnimal): Partial<Details> {
  const filled: Partial<Details> = {};
  if (!animal.sex && incoming.sex) filled.sex = incoming.sex;
  if (!isDay(animal.dob) && isDay(incoming.dob)) filled.dob = incoming.dob;
  if (!animal.breed && incoming.breed) filled.breed = incoming.breed;
  if (!animal.damTag && incoming.damTag) filled.damTag = incoming.damTag;
  return filled;
}

/**
 * Fills what the cattle's records lack from a list of the cattle register, and says how many it changed. One that gains
 * its day of birth has its passport: without a day for that, cattle bought in would show up as years overdue.
 */
export const fillBlanksFromBcms = (animals: readonly IncomingAnimal[], open?: Db) =>
  write(async (db) => {
    const incoming = new Map(animals.map((animal) => [tagKey(animal.tag), animal]));
    incoming.delete('');
    const lacking = await db.all<Details & Pick<AnimalRecord, 'id' | 'tag' | 'passportAppliedAt'>>(
      `SELECT id, tag, sex, dob, breed, damTag, passportAppliedAt FROM animals WHERE ${WITH_BLANKS}`,
    );
    const today = todayIso();
    const changed = lacking.flatMap((animal) => {
      const match = incoming.get(tagKey(animal.tag));
      const filled = match ? filledBlanks(animal, match) : {};
      if (!Object.keys(filled).length) return [];
      const passportAppliedAt = animal.passportAppliedAt || (filled.dob ? today : null);
      return [{ ...animal, ...filled, passportAppliedAt }];
    });
    if (!changed.length) return 0;
    await db.run(
      `UPDATE animals SET sex = value ->> 'sex', dob = value ->> 'dob', breed = value ->> 'breed',
         damTag = value ->> 'damTag', passportAppliedAt = value ->> 'passportAppliedAt'
       FROM json_each(?) WHERE animals.id = value ->> 'id'`,
      JSON.stringify(changed),
    );
    db.changed();
    return changed.length;
  }, open);

/** The tags to ask the cattle register's own service for, as tags are compared: British cattle here that lack a detail. */
export async function cattleWithBlanks() {
  const cattle = await select<{ tag: string }>(
    undefined,
    `SELECT tag FROM animals WHERE status = 'on_farm' AND ${WITH_BLANKS} AND ${tagKeyOf('tag')} LIKE 'UK%'`,
  );
  return cattle.map(({ tag }) => tagKey(tag));
}

const GONE = { dead: ['death', 'Died'], moved_off: ['movement_off', 'Moved off'] } as const;

/**
 * Takes animals off the farm that a list no longer holds, and says how many. No report is owed for them. What another
 * phone has told of one meanwhile stands.
 */
export async function markGone(animals: readonly AnimalRecord[], status: 'dead' | 'moved_off', day: string, open?: Db) {
  if (!animals.length) return 0;
  const [type, what] = GONE[status];
  return save(async (db) => {
    const here = new Set((await animalsHere(db)).map(({ id }) => id));
    const ids = animals.map(({ id }) => id).filter((id) => here.has(id));
    await insertAll(
      db,
      'events',
      ids.map((animalId) => newEvent({ animalId, type, happenedAt: day, details: byList(what) })),
    );
    await settle(ids, db);
    return ids.length;
  }, open);
}

/**
 * Puts on the farm what a list names: those that only an earlier one had taken off are as if it hadn't. But one that has come
 * since then, by this list, was away, and nobody knows how long.
 */
export const addListed = (animals: readonly IncomingAnimal[], open?: Db): Promise<ImportCounts> =>
  save(async (db) => {
    const cameOn = new Map(animals.map(({ tag, movedOn }) => [tagKey(tag), dayOrNull(movedOn)]));
    const back = (await goneByList(db)).filter(({ tag }) => cameOn.has(tagKey(tag)));
    for (const { id, tag, listedAt } of back) {
      const day = cameOn.get(tagKey(tag)) ?? '';
      const cameSince = day > listedAt;
      const untold = cameSince ? [] : (await comingsAndGoings([id], db)).filter(isByList);
      for (const event of untold) await forgetRow('events', event.id, db);
      if (cameSince) {
        await insertIfNew(db, 'events', unwrittenArrival(id, day));
        await keepArrivals([id], db);
      }
      await settle([id], db, untold);
    }
    const { added, skipped } = await importAnimals(animals, db);
    return { added: added + back.length, skipped: skipped - back.length };
  }, open);
