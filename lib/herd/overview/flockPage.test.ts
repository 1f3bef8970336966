import { expect, test } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { addDays, todayIso } from '@/lib/base/days';
import { when } from '@/lib/base/when';
import { recordTreatment } from '@/lib/store/health/treatments';
import { recordDeath } from '@/lib/store/herd/animals';
import { setFlockGroup } from '@/lib/store/herd/flock';
import { flockGroups, readFlock } from './flockPage';
import { withdrawalLine } from './healthLists';

freshFarm();

test('counted and tagged sheep by group: the usual ones always, by any writing of their names', () => {
  const flock = [
    { name: 'Ewes', headCount: 40 },
    { name: 'ewe lambs', headCount: 5 },
    { name: 'Tack sheep', headCount: 0 },
  ];
  const tagged = ['Rams', 'rams', 'Ewes', null].map((groupName) => ({ groupName }));
  expect(flockGroups(flock, tagged).map(({ group, count }) => `${group} ${count}`)).toEqual([
    'Lambs 0',
    'Store lambs 0',
    'Ewe lambs 5',
    'Hoggs 0',
    'Breeding ewes 0',
    'Cull ewes 0',
    'Rams 2',
    'Ewes 40',
    'Tagged 2',
  ]);
});

test('a sheep that died is neither counted nor in a withdrawal', async () => {
  await keepAnimals({ species: 'sheep' }, { species: 'sheep' }, {});
  await setFlockGroup('Lambs', 30);
  const dose = { product: 'Levamisole', batch: 'B1', treatedAt: addDays(todayIso(), -1) };
  const treat = (species: 'sheep' | 'cattle', ...ids: string[]) =>
    recordTreatment({ ...dose, species, withdrawalDays: 1, animals: ids.map((id) => ({ id, tag: `UK${id}` })) });
  await treat('sheep', '0', '1');
  await treat('cattle', '2');
  await recordTreatment({
    ...dose,
    species: 'sheep',
    withdrawalDays: 2,
    animals: [],
    flockDose: { group: 'Lambs', count: 30 },
  });
  await recordDeath({ animalId: '1', date: todayIso() });
  const { total, withdrawals } = await readFlock();
  expect([total, ...withdrawals.map((one) => `${one.animalTag}: ${withdrawalLine(one)}`)]).toEqual([
    31,
    'UK0: Levamisole · until today', // it may be one of the thirty
    `30 lambs: Levamisole · clear ${when(2, addDays(todayIso(), 2))}`,
  ]);
});
