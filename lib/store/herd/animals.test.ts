import { expect, test, vi } from 'vitest';
import { born, keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { save, select } from '@/lib/store/db';
import { updateAll } from '@/lib/store/rows';
import {
  getAnimal,
  herdCounts,
  listAnimals,
  recordDeath,
  recordMovement,
  recordMovements,
  setAnimalGroupMany,
  setTag,
} from './animals';
import { animalEvents, animalDlwg, recordWeight, weightGain } from './events';
import { lambsBorn, listFlock, moveFlock, setFlockGroup } from './flock';
import { herdOf, isDairyBreed, kindLabel } from './kinds';

freshFarm();

test('movements and deaths change where an animal is and open the reports they owe', async () => {
  const animal = await born('UK1');
  const status = async () => (await getAnimal(animal.id))?.status;
  await recordMovement({ animalId: animal.id, direction: 'off', place: 'Hexham', date: '2025-04-30' });
  expect(await status()).toBe('moved_off');
  await recordMovement({ animalId: animal.id, direction: 'on', place: 'Hexham', date: '2025-05-09' });
  expect(await getAnimal(animal.id)).toMatchObject({ status: 'on_farm', arrivedOn: '2025-05-09' });
  await recordDeath({ animalId: animal.id, date: '2025-06-01' });
  const late = recordMovement({ animalId: animal.id, direction: 'on', place: 'Hexham', date: '2025-06-02' });
  await expect(late).rejects.toThrow('UK1 is dead');
  expect(await status()).toBe('dead');
  await recordDeath({ animalId: 'nobody', date: '2025-06-03', note: 'Lightning' });

  const reports = await select(undefined, 'SELECT animalTag, kind, place, dueDate FROM reports ORDER BY dueDate');
  expect(reports).toEqual([
    { animalTag: 'UK1', kind: 'movement_off', place: 'Hexham', dueDate: '2025-05-03' },
    { animalTag: 'UK1', kind: 'movement_on', place: 'Hexham', dueDate: '2025-05-12' },
    { animalTag: 'UK1', kind: 'death', place: null, dueDate: '2025-06-08' },
    { animalTag: 'nobody', kind: 'death', place: null, dueDate: '2025-06-10' },
  ]);
  expect((await animalEvents(animal.id)).map(({ details }) => details)).toEqual([
    'Died on farm',
    'Moved on from Hexham',
    'Moved off to Hexham',
    'Born — dam ',
  ]);
});

test('an animal that comes home unsold and goes again that day owes a report for each move', async () => {
  await keepAnimals({}, {});
  const move = (direction: 'on' | 'off', place: string, ...ids: string[]) =>
    recordMovements(ids, { direction, place, date: '2025-04-30' });
  await move('off', 'Hexham', '0', '1');
  await move('on', 'Hexham', '0');
  await move('off', 'Hill Farm', '0', '1'); // the other had gone already: another phone's record of the same
  await move('on', 'Hill Farm', '0');
  const owed = await select<{ place: string }>(undefined, 'SELECT animalId, kind, place FROM reports ORDER BY rowid');
  expect(owed.map((report) => Object.values(report).join(' '))).toEqual([
    '0 movement_off Hexham',
    '1 movement_off Hexham',
    '0 movement_on Hexham',
    '0 movement_off Hill Farm',
    '0 movement_on Hill Farm',
  ]);
});

test('an arrival that a list told of before the farmer wrote it down is one', async () => {
  await keepAnimals({ arrivedOn: '2025-04-30' });
  await recordMovement({ animalId: '0', direction: 'on', place: 'Hexham', date: '2025-04-30' });
  expect((await animalEvents('0')).map(({ details }) => details)).toEqual(['Moved on from Hexham']);
});

test('cattle stay bought on their day though a sale is written down for the day before', async () => {
  await keepAnimals({ arrivedOn: '2025-04-30' });
  await recordMovement({ animalId: '0', direction: 'off', place: 'Hexham', date: '2025-04-29' });
  expect(await getAnimal('0')).toMatchObject({ status: 'on_farm', arrivedOn: '2025-04-30' });
});

test('a death that cannot be dated leaves nothing behind', async () => {
  const animal = await born('UK1');
  await expect(recordDeath({ animalId: animal.id, date: 'soon' })).rejects.toThrow();
  expect(await getAnimal(animal.id)).toEqual(animal);
  expect(await animalEvents(animal.id)).toHaveLength(1);
});

test('many animals are changed at once, and an empty list changes and announces nothing', async () => {
  const ids = [(await born('UK1')).id, (await born('UK2')).id, 'gone'];
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  expect(await setAnimalGroupMany([], 'Finishers')).toBe(0);
  expect(notice).not.toHaveBeenCalled();
  expect(await setAnimalGroupMany(ids, 'Finishers')).toBe(3);
  expect((await listAnimals()).map(({ groupName }) => groupName)).toEqual(['Finishers', 'Finishers']);
});

test('animals are found by a part of their tag as it is written, wildcards too', async () => {
  const { id } = await born('');
  await setTag(id, ' uk12 34 ');
  await born('UK99');
  const found = async (search: string) => (await listAnimals(search)).map(({ tag }) => tag);
  expect(await found(' k12 ')).toEqual(['UK12 34']);
  expect(await found('%')).toEqual([]);
  expect(await found('  ')).toHaveLength(2);
});

test.each([
  ['sheep', 'female', 'Texel', 'sheep'],
  ['cattle', 'male', 'Holstein', 'beef'],
  ['cattle', 'female', ' hox ', 'dairy'],
  ['cattle', null, 'Brown Swiss Cross', 'dairy'],
  ['cattle', 'female', 'HOUSE', 'beef'],
  ['cattle', 'female', null, 'beef'],
] as const)('a %s, %s, %s is %s', (species, sex, breed, herd) => expect(herdOf({ species, sex, breed })).toBe(herd));

test('kinds and dairy breeds read as the register writes them', () => {
  expect(kindLabel({ sex: 'male', maleType: null, femaleType: 'cow' })).toBe('male');
  expect(kindLabel({ sex: 'female', maleType: null, femaleType: 'cow' })).toBe('cow');
  expect(['Montbéliarde', 'BROWNSWISS', 'Kerry', 'DSHX'].every(isDairyBreed)).toBe(true);
  expect(['', 'LIM', 'Aberdeen Angus'].some(isDairyBreed)).toBe(false);
});

test('the daily gain runs from the first weighing to the last, also within a day', async () => {
  const gain = (...weighings: [string, string][]) =>
    weightGain(weighings.map(([happenedAt, details]) => ({ happenedAt, details })));
  expect(gain(['2025-05-01', 'Weighed — 40kg'])).toBeNull();
  expect(gain(['2025-05-01', 'Weighed — 40kg'], ['2025-05-31', 'Weighed — 61kg'])).toMatchObject({ dlwg: 0.7 });
  expect(gain(['', '30kg'], ['2025-05-01', '40kg'], ['2025-05-02', 'lost'], ['2025-05-03', '.kg'])).toBeNull();

  const { id } = await born('UK1');
  await recordWeight({ animalId: id, kg: 40, date: '2025-05-01' });
  await new Promise((done) => setTimeout(done, 2));
  await recordWeight({ animalId: id, kg: 52.5, date: '2025-05-01' });
  expect(await animalDlwg(id)).toEqual({ dlwg: 12.5, latest: 52.5, days: 1 });
});

test('sheep groups are counted by name, never below none, with one notice', async () => {
  await setFlockGroup(' Ewes ', -3);
  await setFlockGroup('ewes', 10.5);
  await setFlockGroup('  ', 4);
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  await moveFlock({ group: 'Hoggs', count: 5, direction: 'on', place: 'Hawes', date: '2025-05-01', breed: ' Texel ' });
  await moveFlock({ group: 'EWES', count: 50, direction: 'off', place: 'Hawes', date: '2025-05-02' });
  await lambsBorn(1, '2025-05-03');
  await lambsBorn(3, '2025-05-04', 'Texel');
  expect(notice).toHaveBeenCalledTimes(4);
  const heads = Object.fromEntries((await listFlock()).map(({ name, headCount }) => [name, headCount]));
  expect(heads).toEqual({ Ewes: 0, Hoggs: 5, Lambs: 4 });
  const events = await select<{ details: string }>(undefined, 'SELECT details FROM events ORDER BY happenedAt');
  expect(events.map(({ details }) => details)).toEqual([
    '5 Texel hoggs moved on from Hawes',
    '50 ewes moved off to Hawes',
    '1 lamb born',
    '3 Texel lambs born',
  ]);
  await born('UK1');
  await born('UK02', { species: 'sheep' });
  expect(await herdCounts()).toEqual({ cattle: 1, sheep: 10 });
});

test('sheep that leave a group which two phones have each made come off both', async () => {
  await setFlockGroup('Ewes', 30);
  await setFlockGroup('Other', 40);
  const groups = await listFlock();
  await save((db) => updateAll(db, 'flock', [groups[1]!.id], { name: 'ewes' }));
  await moveFlock({ group: 'Ewes', count: 50, direction: 'off', place: 'Hawes', date: '2025-05-02' });
  expect((await listFlock()).map(({ headCount }) => headCount).sort()).toEqual([0, 20]);
});

const moves = async (id: string, ...recorded: (readonly ['on' | 'off', string])[]) => {
  for (const [direction, date] of recorded) {
    await recordMovement({ animalId: id, direction, place: 'Hexham', date });
    await new Promise((done) => setTimeout(done, 2));
  }
  return getAnimal(id);
};

test('cattle that are home again within a week were never away; the latest day tells where one is', async () => {
  await keepAnimals({}, { arrivedOn: '2024-05-01' }, {}, {});
  const market = [['off', '2025-06-01'], ['on', '2025-06-02']] as const; // prettier-ignore
  expect(await moves('0', ...market)).toMatchObject({ status: 'on_farm', arrivedOn: null });
  expect(await moves('1', ...market)).toMatchObject({ status: 'on_farm', arrivedOn: '2024-05-01' });
  expect(await moves('2', ['off', '2025-06-01'], ['on', '2025-06-09'])).toMatchObject({ arrivedOn: '2025-06-09' });
  expect(await moves('3', ['on', '2025-06-02'], ['off', '2025-06-01'])).toMatchObject({ status: 'on_farm' });
  expect(await moves('3', ['off', '2025-06-03'])).toMatchObject({ status: 'moved_off' });
});
