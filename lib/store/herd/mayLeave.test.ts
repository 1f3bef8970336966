import { beforeEach, expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { write } from '@/lib/store/db';
import { insert } from '@/lib/store/rows';
import { listAnimals, recordMovement } from './animals';
import { markGone } from './herdImport';
import { mayLeave } from './mayLeave';

freshFarm();
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2025-06-30T12:00:00Z') });
  return () => vi.useRealTimers();
});

test('a death or departure can be written down of those here, and of those that but for a list would be', async () => {
  const tags = ['here', 'listed', 'home, listed', 'sold, listed', 'listed, home', 'listed dead', 'sold'];
  await keepAnimals(...tags.map((tag) => ({ id: tag, tag })));
  const move = (animalId: string, direction: 'on' | 'off', date: string) =>
    recordMovement({ animalId, direction, place: 'Hawes', date });
  await move('home, listed', 'off', '2025-05-01');
  await move('home, listed', 'on', '2025-05-02');
  await move('sold', 'off', '2025-06-20');
  vi.advanceTimersByTime(1);
  const find = async (what: string) => (await listAnimals(what)).filter(({ tag }) => tag !== 'listed dead');
  await markGone(await find('listed'), 'moved_off', '2025-06-30');
  await markGone(await listAnimals('listed dead'), 'dead', '2025-06-30');
  vi.advanceTimersByTime(1);
  await move('listed, home', 'on', '2025-06-30');
  // Another phone wrote this down before it heard of the list.
  const sale = {
    animalId: 'sold, listed',
    type: 'movement_off',
    happenedAt: '2025-06-28',
    details: 'Moved off to Hawes',
  };
  await write((db) => insert(db, 'events', { ...sale, id: 'sale', createdAt: '2025-06-29T08:00:00.000Z' }));
  expect((await mayLeave()).map(({ tag }) => tag).sort()).toEqual(['here', 'home, listed', 'listed', 'listed, home']);
});
