import { beforeEach, expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { setPack } from '@/lib/base/regions';
import { addTbTest, coverFor, deleteTbTest, listTbTests, tbCoverFor, tbStatus, type TbTestRecord } from './tb';

process.env.TZ = 'Europe/London';

freshFarm();
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-04-16T12:00:00Z') });
  return () => {
    vi.useRealTimers();
    setPack('GB-ENG');
  };
});

const herdTest: TbTestRecord = {
  id: 't',
  testedOn: '2026-03-01',
  kind: 'herd',
  animalIds: null,
  result: 'clear',
  note: null,
  createdAt: '',
};
const some = (animalIds: string): TbTestRecord => ({ ...herdTest, kind: 'some', animalIds });
const cow = { id: 'a', dob: '2020-01-01', arrivedOn: null };
const calf = { ...cow, dob: '2026-02-01' };
const newcomer = { ...cow, arrivedOn: '2026-03-02' };

test.each([
  ['the last day of a test', cow, herdTest, '2026-04-30', '2026-04-30', 0],
  ['the day after it', cow, herdTest, '2026-05-01', null, null],
  ['the day before it', cow, herdTest, '2026-02-28', null, null],
  ['a calf too young when tested', calf, herdTest, '2026-03-15', null, null],
  ['one that came after the test', newcomer, herdTest, '2026-03-15', null, null],
  ['one tested by name', newcomer, some('["a"]'), '2026-03-15', '2026-04-30', 46],
  ['one not named', cow, some('["b"]'), '2026-03-15', null, null],
  ['a list that does not read', cow, some('[a'), '2026-03-15', null, null],
  ['reactors', cow, { ...herdTest, result: 'reactors' as const }, '2026-03-15', null, null],
  ['a test without a day', cow, { ...herdTest, testedOn: '' }, '2026-03-15', null, null],
  ['days that are none', { id: 'a', dob: '', arrivedOn: 'x' }, herdTest, '2026-03-15', '2026-04-30', 46],
])('cover: %s', (_, animal, given, day, validUntil, daysLeft) =>
  expect(coverFor(animal, [given], day)).toEqual({ needsTest: true, validUntil, daysLeft }),
);

test('a calf under 42 days needs no test, nor does any animal where the region asks for none', () => {
  expect(coverFor(calf, [], '2026-03-14').needsTest).toBe(false);
  expect(coverFor(calf, [], '2026-03-15').needsTest).toBe(true);
  setPack('GB-SCT');
  expect(coverFor(cow, [herdTest], '2026-03-15')).toEqual({ needsTest: false, validUntil: null, daysLeft: null });
});

test('the herd summary counts cover and lists the animals that are running out of it', async () => {
  await keepAnimals(
    { id: 'a', tag: 'a' },
    { id: 'b', arrivedOn: '2026-04-01' },
    { arrivedOn: '2026-04-01' },
    { status: 'moved_off' },
    { id: 'sheep', species: 'sheep' },
  );
  await addTbTest({ testedOn: '2026-03-01', kind: 'herd', result: 'clear' });
  await addTbTest({ testedOn: '2026-04-02', kind: 'some', result: 'clear', animalIds: ['b'] });

  expect(await tbStatus()).toMatchObject({
    last: { kind: 'some' },
    lastHerd: { kind: 'herd', animalIds: null },
    covered: 2,
    uncovered: 1,
    runningOut: [{ animalId: 'a', tag: 'a', kind: 'tb', daysLeft: 14, dueDate: '2026-04-30' }],
  });
  expect((await tbStatus(13)).runningOut).toEqual([]);
  expect(await tbCoverFor('b')).toEqual({ needsTest: true, validUntil: '2026-06-01', daysLeft: 46 });
  expect((await tbCoverFor('sheep')).needsTest).toBe(false);
  expect((await tbCoverFor('nobody')).needsTest).toBe(false);

  for (const { id } of await listTbTests()) await deleteTbTest(id);
  expect(await tbStatus()).toMatchObject({ last: null, covered: 0, uncovered: 3 });
});

test('a test that goes on record just after midnight in summer counts at once', async () => {
  vi.setSystemTime('2026-07-09T23:30:00Z');
  await keepAnimals({ id: 'a' });
  await addTbTest({ testedOn: '2026-07-10', kind: 'herd', result: 'clear' });
  expect([(await tbStatus()).covered, (await tbCoverFor('a')).daysLeft]).toEqual([1, 60]);
});
