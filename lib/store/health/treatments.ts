import { addDays, isDay } from '@/lib/base/days';
import { isWholeTag } from '@/lib/base/tags';
import { save, select, type Db } from '@/lib/store/db';
import { animalLabel, type AnimalRecord, type AnimalSpecies } from '@/lib/store/herd/animals';
import { newEvent } from '@/lib/store/herd/events';
import { id, nowIso } from '@/lib/store/ids';
import { insert, insertAll } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';

export type TreatmentRecord = Row<'treatments', { species: AnimalSpecies | null }>;

export type TreatmentEntry = {
  animals: readonly { id: string; tag: string }[];
  /** A dose given to so many sheep of a group; the animals are then not looked at. */
  flockDose?: { group: string; count: number } | null;
  species?: AnimalSpecies | null;
  product: string;
  batch: string;
  dose?: string | null;
  treatedAt: string;
  withdrawalDays: number;
  /** Left out where the milk goes nowhere. */
  withdrawalMilkDays?: number | null;
  administeredBy?: string | null;
  reason?: string | null;
  startedAt?: string | null;
  redoseOn?: string | null;
};

/** No medicine lasts longer. A wet thumb types a number that no calendar reaches. */
export const MOST_DAYS = 9_999;

/** Stands before a sheep group's name in place of an animal's id. */
export const FLOCK = 'flock:';

/** Whether a line of the medicine book is a dose given to a sheep group. */
export const isFlockDose = ({ animalId }: Pick<TreatmentRecord, 'animalId'>) => animalId.startsWith(FLOCK);

/** The sheep group that such a dose was given to. */
export const groupDosed = ({ animalId }: Pick<TreatmentRecord, 'animalId'>) => animalId.slice(FLOCK.length);

/** Records a medicine given: a line of the medicine book for each animal, or one for a whole sheep group. */
export const recordTreatment = ({ animals, flockDose, ...given }: TreatmentEntry, open?: Db) =>
  save(async (db) => {
    const { product, batch, treatedAt, withdrawalDays, withdrawalMilkDays } = given;
    if (!isDay(treatedAt)) throw new Error('The day of the treatment is missing or wrong.');
    const line = {
      ...given,
      species: given.species ?? 'cattle',
      withdrawalEnd: addDays(treatedAt, withdrawalDays),
      withdrawalMilkEnd: withdrawalMilkDays == null ? null : addDays(treatedAt, withdrawalMilkDays),
      createdAt: nowIso(),
    };
    if (flockDose) {
      const { group, count } = flockDose;
      const animalTag = `${count} ${group.toLowerCase()}`;
      await insert(db, 'treatments', { ...line, id: id(), animalId: FLOCK + group, animalTag, headCount: count });
      return;
    }
    const event = {
      type: 'treatment',
      happenedAt: treatedAt,
      details: `Treated — ${product}, batch ${batch}`,
    } as const;
    const lines = animals.map(({ id: animalId, tag }) => ({ ...line, id: id(), animalId, animalTag: tag }));
    await insertAll(db, 'treatments', lines);
    const events = animals.map((animal) => newEvent({ ...event, animalId: animal.id }));
    await insertAll(db, 'events', events);
  }, open);

/**
 * An animal is called as the register calls it today: it may have been treated before it had its tag, or on a phone that
 * had a wrong one.
 */
export async function withNames<Line extends Pick<TreatmentRecord, 'animalId' | 'animalTag'>>(
  lines: Line[],
  open?: Db,
) {
  const treated = await select<Pick<AnimalRecord, 'id' | 'tag' | 'damTag'>>(
    open,
    'SELECT id, tag, damTag FROM animals WHERE id IN (SELECT value FROM json_each(?))',
    JSON.stringify([...new Set(lines.map(({ animalId }) => animalId))]),
  );
  const names = new Map(treated.map((animal) => [animal.id, animalLabel(animal)]));
  return lines.map((line) => {
    const name = names.get(line.animalId) ?? '';
    if (name === line.animalTag) return line; // as most are, of many years
    return { ...line, animalTag: isWholeTag(name) ? name : line.animalTag || name };
  });
}

/** Every treatment, the latest first. */
export const medicineBook = async (open?: Db) =>
  withNames(
    await select<TreatmentRecord>(open, 'SELECT * FROM treatments ORDER BY treatedAt DESC, createdAt DESC'),
    open,
  );
