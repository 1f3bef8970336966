import type { Db } from './db';
import { id, nowIso } from './ids';
import { insert } from './rows';
import type { Row } from './schema';

export type AnimalEventType =
  'birth' | 'note' | 'movement_on' | 'movement_off' | 'death' | 'treatment' | 'weight' | 'group_move';

export type AnimalEvent = Row<'events', { type: AnimalEventType }>;

/** Writes a line of an animal's history, or of the farm's where there is no animal. Gives no notice. */
export const addEvent = (
  db: Db,
  event: { animalId: string | null; type: AnimalEventType; happenedAt: string; details: string },
) => insert(db, 'events', { ...event, id: id(), createdAt: nowIso() });
