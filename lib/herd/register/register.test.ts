import { expect, test } from 'vitest';
import { animal, born } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { addDays, addMonths, todayIso } from '@/lib/base/days';
import { recordTreatment, type TreatmentEntry } from '@/lib/store/health/treatments';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { listAnimals, recordMovement, setAnimalGroup } from '@/lib/store/herd/animals';
import { FLOCK_GROUPS } from '@/lib/store/herd/flock';
import { GROUPS } from '@/lib/store/herd/groups';
import { focusIds } from './focusLists';
import { applyCameAssured, applyGroup, applyMaleType, marksFor } from './marks';
import { animalWithTag, breedsOf, finder, fitting, groupsFor, inOrder, readRegister } from './register';

freshFarm();

const one = (id: string, more: Partial<AnimalRecord> = {}) => animal({ id, tag: id, ...more });
const ids = (animals: readonly AnimalRecord[]) => animals.map(({ id }) => id).join(' ');

test('the three orders', () => {
  const animals = [
    one('none'),
    one('young', { dob: '2025-01-01' }),
    one('b10', { dob: '2020-01-01' }),
    one('B9', { dob: '2020-01-01' }),
    one('calf', { tag: '', dob: null }),
  ];
  expect(ids(inOrder(animals, 'age'))).toBe('b10 B9 young none calf');
  expect(ids(inOrder(animals, 'young'))).toBe('young b10 B9 none calf');
  expect(ids(inOrder(animals, 'tag'))).toBe('calf b10 B9 none young');
});

test('what the filters and a search leave', () => {
  const animals = [
    one('bull', { sex: 'male', maleType: 'bull', groupName: 'Breeding', breed: 'HOL' }),
    one('cow', { sex: 'female', femaleType: 'cow', groupName: 'Breeding', breed: 'HOL' }),
    one('calf', { sex: 'female', breed: 'LIM' }),
    one('sold', { sex: 'male', status: 'moved_off' }),
    one('ewe', { species: 'sheep', sex: 'female', groupName: 'Breeding ewes' }),
  ];
  const filter = (filters: Partial<Parameters<typeof fitting>[1]['filters']>) =>
    ids(fitting(animals, { filters: { group: null, kind: null, breed: null, ...filters } }));
  expect(ids(fitting(animals, { herd: 'beef' }))).toBe('bull calf sold');
  expect(ids(fitting(animals, { herd: 'dairy' }))).toBe('cow');
  expect(ids(fitting(animals, { ids: new Set(['cow', 'flock:Lambs']) }))).toBe('cow');
  expect(filter({ group: 'None' })).toBe('calf sold');
  expect(filter({ kind: 'unmarked' })).toBe('calf sold');
  expect(filter({ kind: 'bull', breed: 'HOL' })).toBe('bull');
  expect(ids(finder(animals)(' W '))).toBe('cow ewe');
  expect(ids(finder(animals)('.'))).toBe('');
  const tagged = finder([one('UK349217 100443'), one('UK349217100444')]);
  expect(ids(tagged('uk 349217 1004'))).toBe('UK349217 100443 UK349217100444');
});

test('a breed is one, whether it is held by its code or by its name', () => {
  const animals = ['LIM', 'Limousin', 'limousin cross', 'LIMX', null, 'Stabiliser'].map((breed, i) =>
    one(`${i}`, { breed }),
  );
  expect(breedsOf(animals)).toEqual(['Limousin', 'Limousin X', 'Stabiliser']);
  const filter = (breed: string) => ids(fitting(animals, { filters: { group: null, kind: null, breed } }));
  expect([filter('Limousin'), filter('Limousin X'), filter('Stabiliser')]).toEqual(['0 1', '2 3', '5']);
});

test('picked animals get the marks that fit them all, and sheep groups only where all are sheep', () => {
  const steer = one('1', { sex: 'male', arrivedOn: '2025-01-01' });
  const ewe = one('2', { species: 'sheep', sex: 'female', arrivedOn: '2025-01-01' });
  const no = { males: false, females: false, boughtIn: false };
  expect(marksFor([steer], true)).toEqual({ ...no, males: true, boughtIn: true });
  expect(marksFor([steer], false)).toEqual({ ...no, males: true });
  expect(marksFor([steer, ewe], true)).toEqual(no);
  expect(marksFor([ewe], true)).toEqual(no);
  expect(groupsFor([ewe])).toBe(FLOCK_GROUPS);
  expect(groupsFor([ewe, steer])).toBe(GROUPS);
});

test('marks say what they did, and the animals have them', async () => {
  const [one, two] = [await born('1'), await born('2')];
  expect(await applyGroup([one.id, two.id], 'Finishers')).toBe('2 animals moved into Finishers.');
  expect(await applyGroup([one.id], null)).toBe('1 animal ungrouped.');
  expect(await applyMaleType([one.id], 'steer')).toBe('1 marked steer.');
  expect(await applyMaleType([one.id, two.id], 'bull')).toBe('2 marked bulls.');
  expect(await applyCameAssured([two.id], false)).toBe('1 marked as not from an assured farm — 90 days here first.');
  expect(
    (await listAnimals())
      .map(({ tag, groupName, maleType, cameAssured }) => [tag, groupName, maleType, cameAssured])
      .sort(),
  ).toEqual([
    ['1', null, 'bull', null],
    ['2', 'Finishers', 'bull', 0],
  ]);
});

test('of two animals with a tag the one on the farm opens, however the tag is spaced', async () => {
  const here = await born('UK 123456 100001');
  const gone = await born('UK123456100001');
  await recordMovement({ animalId: gone.id, direction: 'off', place: 'Ludlow Market', date: '2025-01-01' });
  expect((await animalWithTag('UK123456100001'))?.id).toBe(here.id);
  expect(await animalWithTag('UK123456100002')).toBeUndefined();
});

test('a focus list names its animals', async () => {
  const calf = await born('1', { sex: 'male' });
  expect(await focusIds('needsType')).toEqual(new Set([calf.id]));
  expect(await focusIds('passports')).toEqual(new Set([calf.id]));
  expect(await focusIds('withdrawal')).toEqual(new Set());
  expect(await focusIds('')).toBeNull();

  const grown = await born('2', { dob: addMonths(todayIso(), -11) });
  await setAnimalGroup(grown.id, 'Calf'); // its notice has come, and Home hasn't moved it yet
  expect(await focusIds('moved')).toEqual(new Set([grown.id]));
});

test('cattle stand among those in withdrawal until they are clear, and then for a week among those that are', async () => {
  const [steer, bull] = [await born('1', { sex: 'male' }), await born('2', { sex: 'male' })];
  const treat = (animal: AnimalRecord, daysAgo: number, withdrawalDays: number, more: Partial<TreatmentEntry> = {}) => {
    const given = { product: 'Worm', batch: 'B1', treatedAt: addDays(todayIso(), -daysAgo), withdrawalDays };
    return recordTreatment({ ...given, animals: [animal], ...more });
  };
  await treat(steer, 10, 10);
  await treat(bull, 10, 9);
  await treat(steer, 10, 5);
  await treat(await born('3'), 10, 2);
  await treat(await born('4'), 0, 0);
  const [ewe, other] = [await born('5', { species: 'sheep' }), await born('6', { species: 'sheep' })];
  await treat(ewe, 1, 9, { species: 'sheep' });
  await treat(other, 10, 9, { species: 'sheep' });
  await treat(steer, 10, 30, { species: 'sheep', flockDose: { group: 'Ewes', count: 40 } }); // both may have had it
  expect(await focusIds('withdrawal')).toEqual(new Set([steer.id]));
  expect(await focusIds('cleared')).toEqual(new Set([bull.id]));
  const { held } = await readRegister();
  expect([held.get(steer.id), held.get(ewe.id)]).toEqual([
    `In withdrawal, clear for slaughter from ${addDays(todayIso(), 1)}`,
    `In withdrawal until ${addDays(todayIso(), 8)}`,
  ]);
});
