import { expect, test } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { select, write } from '@/lib/store/db';
import { recordDeath } from '@/lib/store/herd/animals';
import { keepWeights, keptWeights, saveWeights } from './keptWeights';
import { newSession, type Session } from './session';

freshFarm();

const weighed = ['2', '0', '1'].map((animalId) => ({ animalId, tag: `UK${animalId}`, kg: 400.5 }));
const session: Session = { ...newSession('2026-06-01', { animals: [], whole: true }), weighed };

const weights = () =>
  select(undefined, `SELECT animalId, happenedAt, details FROM events WHERE type = 'weight' ORDER BY rowid`);

test('all kept weights are saved and no longer kept, or none is', async () => {
  await keepAnimals({}, {}, {});
  await recordDeath({ animalId: '1', date: '2026-06-02' }); // it was weighed before
  await keepWeights(session);
  expect(await keptWeights()).toMatchObject({ day: '2026-06-01', weighed });
  await wholeOrNot(() => saveWeights(session));
  expect(await weights()).toEqual(
    ['1', '0', '2'].map((animalId) => ({ animalId, happenedAt: '2026-06-01', details: 'Weighed — 400.5kg' })),
  );
  expect(await keptWeights()).toMatchObject({ weighed: [] });
});

test('a weight whose animal was deleted isn’t lost without a word', async () => {
  await keepAnimals({}, {}, {});
  await keepWeights(session);
  await write((db) => db.run(`DELETE FROM animals WHERE id = '1'`));
  await expect(saveWeights(session)).rejects.toMatchObject({
    words: ['Not on your register any more', 'Take UK1 off the list, then save.'],
  });
  expect([await weights(), await keptWeights()]).toMatchObject([[], { weighed }]);
});
