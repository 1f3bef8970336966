import { expect, test } from 'vitest';
import { born } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { animalsHere, recordDeath } from '@/lib/store/herd/animals';
import { getCollector, reportsDue, setCollector } from '@/lib/store/herd/reports';
import { saveDeaths } from './death';

freshFarm();

test('the deaths of one save have a report each, and what another phone told of isn’t told twice', async () => {
  const animals = [await born('UK1'), await born('UK2'), await born('UK3')];
  await setCollector('Another', '01632 960001');
  await recordDeath({ animalId: animals[0]!.id, date: '2026-10-01' });
  await wholeOrNot(() => saveDeaths({ dead: animals, date: '2026-10-05', name: ' Knackerman ' }));
  expect(await animalsHere()).toEqual([]);
  expect((await reportsDue()).map(({ animalTag, dueDate }) => [animalTag, dueDate])).toEqual([
    ['UK1', '2026-10-08'],
    ['UK2', '2026-10-12'],
    ['UK3', '2026-10-12'],
  ]);
  expect(await getCollector()).toEqual({ name: 'Knackerman', phone: '01632 960001' });
});
