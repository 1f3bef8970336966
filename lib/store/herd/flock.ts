import { fmtCount } from '@/lib/base/format';
import { save, select, type Db } from '@/lib/store/db';
import { id, nowIso } from '@/lib/store/ids';
import { forgetRow, insert, update } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';
import { addEvent } from './events';

/** Sheep groups kept by head count. */

/** The names offered for sheep groups, and the order in which they are shown. */
export const FLOCK_GROUPS = [
  'Lambs',
  'Store lambs',
  'Ewe lambs',
  'Hoggs',
  'Breeding ewes',
  'Cull ewes',
  'Rams',
] as const;
export type SheepGroup = (typeof FLOCK_GROUPS)[number];

export const FLOCK_SUGGESTIONS = ['Ewes', 'Ewe lambs', 'Lambs', 'Rams', 'Hoggs'] as const;

export type FlockGroupRecord = Row<'flock'>;

export const listFlock = (open?: Db) => select<FlockGroupRecord>(open, 'SELECT * FROM flock ORDER BY createdAt, name');

/** Whether the farm keeps sheep by head count, of which no record names one alone. */
export const countsSheep = async () => (await listFlock()).some(({ headCount }) => headCount > 0);

/** The groups of a name in any letter case: more than one where two phones have each made it. */
const named = (flock: readonly FlockGroupRecord[], name: string) =>
  flock.filter((group) => group.name.toLowerCase() === name.trim().toLowerCase());

const groupsNamed = async (db: Db, name: string) => named(await listFlock(db), name);

export const headsIn = (flock: readonly FlockGroupRecord[], name: string) =>
  named(flock, name).reduce((sum, { headCount }) => sum + headCount, 0);

const wholeHeads = (count: number) => Math.max(0, Math.round(count));

async function makeGroup(db: Db, name: string, count: number) {
  if (name.trim())
    await insert(db, 'flock', { id: id(), name: name.trim(), headCount: wholeHeads(count), createdAt: nowIso() });
}

/** Sets a group's head count, and makes the group where there is none of that name. */
export async function setFlockGroup(name: string, count: number, open?: Db) {
  if (!name.trim()) return;
  await save(async (db) => {
    const [group] = await groupsNamed(db, name);
    if (group) await update(db, 'flock', group.id, { headCount: wholeHeads(count) });
    else await makeGroup(db, name, count);
  }, open);
}

export const removeFlockGroup = (group: FlockGroupRecord, open?: Db) =>
  save((db) => forgetRow('flock', group.id, db), open);

/** Adds heads to a group, or takes them off: what the first of its name is short of comes off the next. */
async function changeCount(db: Db, name: string, by: number) {
  const groups = await groupsNamed(db, name);
  if (!groups.length) await makeGroup(db, name, by);
  let left = by;
  for (const group of groups) {
    const headCount = wholeHeads(group.headCount + left);
    await update(db, 'flock', group.id, { headCount });
    left = Math.min(0, group.headCount + left);
    if (!left) break;
  }
}

type FlockMovement = {
  group: string;
  count: number;
  direction: 'on' | 'off';
  place: string;
  date: string;
  breed?: string | null;
};

const ofBreed = (breed?: string | null) => (breed?.trim() ? `${breed.trim()} ` : '');

/** Records sheep of a group moved on or off. */
export const moveFlock = ({ group, count, direction, place, date, breed }: FlockMovement, open?: Db) =>
  save(async (db) => {
    const off = direction === 'off';
    await changeCount(db, group, off ? -count : count);
    await addEvent(db, {
      animalId: null,
      type: off ? 'movement_off' : 'movement_on',
      happenedAt: date,
      details: `${count} ${ofBreed(breed)}${group.toLowerCase()} moved ${off ? 'off to' : 'on from'} ${place}`,
    });
  }, open);

/** Records lambs born into the group "Lambs". */
export const lambsBorn = (count: number, day: string, breed = '', open?: Db) =>
  save(async (db) => {
    await changeCount(db, 'Lambs', count);
    await addEvent(db, {
      animalId: null,
      type: 'birth',
      happenedAt: day,
      details: `${fmtCount(count, `${ofBreed(breed)}lamb`)} born`,
    });
  }, open);
