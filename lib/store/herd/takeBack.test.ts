import { expect, test } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { save, select } from '@/lib/store/db';
import { insertAll } from '@/lib/store/rows';
import { getAnimal, recordDeath, recordMovements } from './animals';
import { animalEvents, newEvent } from './events';
import { markGone } from './herdImport';
import { takeBack, hereAfterAll } from './takeBack';

freshFarm();

const COW = { id: 'tag-UK1', groupName: 'Breeding', arrivedOn: '2024-05-01' };
const move = async (direction: 'on' | 'off', date: string) => {
  await recordMovements([COW.id], { direction, place: 'Hexham', date });
  await new Promise((later) => setTimeout(later, 2));
};
const history = async () => (await animalEvents(COW.id)).map(({ type, happenedAt }) => `${type} ${happenedAt}`);
const owed = async () =>
  (await select<{ id: string }>(undefined, `SELECT id FROM reports WHERE kind <> 'taken_back' ORDER BY id`)).map(
    ({ id }) => id,
  );

test.each<[what: string, record: () => Promise<unknown>]>([
  ['a death', () => recordDeath({ animalId: COW.id, date: '2027-01-02' })],
  [
    'a death on two days, as two phones had it',
    async () => {
      await recordDeath({ animalId: COW.id, date: '2027-01-01' });
      await recordDeath({ animalId: COW.id, date: '2027-01-02' });
    },
  ],
  ['a sale', () => move('off', '2027-01-02')],
  ['a list that left it out', async () => markGone([(await getAnimal(COW.id))!], 'moved_off', '2027-01-02')],
])('%s by mistake leaves the animal as it was once it is taken back', async (_, record) => {
  await keepAnimals(COW, { id: 'tag-UK12' });
  await move('off', '2026-03-01');
  await move('on', '2026-03-09');
  const before = [await getAnimal(COW.id), await history(), await owed()];
  await record();
  const gone = (await getAnimal(COW.id))!;
  expect(gone.status).not.toBe('on_farm');
  expect(await hereAfterAll()).toEqual(new Set());
  await wholeOrNot(() => takeBack(gone));
  expect([await getAnimal(COW.id), await history(), await owed()]).toEqual(before);
  expect(await hereAfterAll()).toEqual(new Set([COW.id]));
  expect(await takeBack(gone)).toBeNull();
});

test('of one that was sold, and called dead on another phone, the sale stands', async () => {
  await keepAnimals(COW);
  await move('off', '2027-01-02');
  await recordDeath({ animalId: COW.id, date: '2027-01-02' });
  await takeBack((await getAnimal(COW.id))!);
  expect([(await getAnimal(COW.id))?.status, await history()]).toEqual(['moved_off', ['movement_off 2027-01-02']]);
});

test('what a farm’s older notes name as taken back is never a new report’s id', async () => {
  await keepAnimals(COW);
  const note = newEvent({ animalId: null, type: 'note', happenedAt: '2027-01-02', details: 'Recorded by mistake' });
  const spent = [`${COW.id}-death`, `${COW.id}-movement_off-2027-01-02`];
  await save((db) =>
    insertAll(
      db,
      'events',
      spent.map((id) => ({ ...note, id: `taken-back-${id}` })),
    ),
  );
  await move('off', '2027-01-02');
  await recordDeath({ animalId: COW.id, date: '2027-01-02' });
  expect(await owed()).toEqual(spent.map((id) => `${id}-2`));
});
