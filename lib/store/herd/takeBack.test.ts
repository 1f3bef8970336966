import { expect, it } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { write } from '@/lib/store/db';
import { newEvent } from '@/lib/store/herd/events';
import { takenBackAfterFiling } from '@/lib/store/herd/takeBack';
import { insertAll } from '@/lib/store/rows';

freshFarm();

it('names the animals here whose death or departure was taken back', async () => {
  await keepAnimals({ id: 'tag-UK1' }, { id: 'tag-UK12' }, { id: 'sold', status: 'moved_off' });
  expect(await takenBackAfterFiling()).toEqual(new Set());
  const note = newEvent({ animalId: null, type: 'note', happenedAt: '2027-01-02', details: '' });
  const ids = ['tag-UK12-death-2027-01-02', 'sold-movement_off-2027-01-02'];
  await write((db) =>
    insertAll(
      db,
      'events',
      ids.map((id) => ({ ...note, id: `taken-back-${id}` })),
    ),
  );
  expect(await takenBackAfterFiling()).toEqual(new Set(['tag-UK12']));
});
