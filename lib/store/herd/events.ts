import { daysBetween, isDay } from '@/lib/base/days';
import { save, select, type Db } from '@/lib/store/db';
import { id, nowIso } from '@/lib/store/ids';
import { insert, insertAll } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';

export type AnimalEventType =
  'birth' | 'note' | 'movement_on' | 'movement_off' | 'death' | 'treatment' | 'weight' | 'group_move';

export type AnimalEvent = Row<'events', { type: AnimalEventType }>;

type NewEvent = Pick<AnimalEvent, 'animalId' | 'type' | 'happenedAt' | 'details'>;

/** A line of an animal's history, or of the farm's where there is no animal. */
export const newEvent = (event: NewEvent): AnimalEvent => ({ ...event, id: id(), createdAt: nowIso() });

/** Writes such a line. Gives no notice. */
export const addEvent = (db: Db, event: NewEvent) => insert(db, 'events', newEvent(event));

/** An animal's history, latest first. */
export const animalEvents = (animalId: string, open?: Db) =>
  select<AnimalEvent>(
    open,
    // One save may write several lines at the same moment.
    'SELECT * FROM events WHERE animalId = ? ORDER BY happenedAt DESC, createdAt DESC, rowid DESC',
    animalId,
  );

/** What was last written down on the farm. */
export const recentEvents = (limit = 12) =>
  select<AnimalEvent>(undefined, 'SELECT * FROM events ORDER BY createdAt DESC LIMIT ?', limit);

export type NewNote = { animalId: string | null; date: string; text: string };

/** Puts down a note about an animal; without one it is the farm's. */
export const recordNote = ({ animalId, date, text }: NewNote, open?: Db) =>
  save((db) => addEvent(db, { animalId, type: 'note', happenedAt: date, details: text }), open);

export type NewWeight = { animalId: string; kg: number; date: string };

/** Records a weighing. */
export const recordWeight = (weight: NewWeight, open?: Db) => recordWeights([weight], open);

/** Records any number of them at once: a weigh head may hold thousands. */
export const recordWeights = (weights: readonly NewWeight[], open?: Db) =>
  save((db) => insertAll(db, 'events', weights.map(weighed)), open);

const weighed = ({ animalId, kg, date }: NewWeight) =>
  newEvent({ animalId, type: 'weight', happenedAt: date, details: `Weighed — ${kg}kg` });

/** Daily live-weight gain in kg from the first to the last weighing, with the last weight. */
export type WeightGain = { dlwg: number; latest: number; days: number };

/** The gain over an animal's weighings, oldest first; nothing from fewer than two that can be read. */
export function weightGain(weighings: Pick<AnimalEvent, 'happenedAt' | 'details'>[]): WeightGain | null {
  const weights = weighings
    .map(({ happenedAt, details }) => ({ day: happenedAt, kg: parseFloat(/([\d.]+)kg/.exec(details)?.[1] ?? '') }))
    .filter(({ day, kg }) => isDay(day) && !Number.isNaN(kg));
  const first = weights[0];
  const last = weights.at(-1);
  if (!first || !last || first === last) return null;
  const days = Math.max(1, daysBetween(first.day, last.day));
  return { dlwg: (last.kg - first.kg) / days, latest: last.kg, days };
}

/** An animal's weighings, oldest first. */
export const weightEvents = (animalId: string) =>
  select<Pick<AnimalEvent, 'happenedAt' | 'details'>>(
    undefined,
    // The plus keeps SQLite from going through every weighing of the farm.
    `SELECT happenedAt, details FROM events WHERE animalId = ? AND +type = 'weight' ORDER BY happenedAt, createdAt`,
    animalId,
  );

export const animalDlwg = async (animalId: string) => weightGain(await weightEvents(animalId));
