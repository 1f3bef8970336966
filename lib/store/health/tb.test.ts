import { beforeEach, expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { addDays } from '@/lib/base/days';
import { setPack } from '@/lib/base/regions';
import { save } from '@/lib/store/db';
import { getAnimal, listAnimals, recordMovements } from '@/lib/store/herd/animals';
import { markGone } from '@/lib/store/herd/herdImport';
import { insert } from '@/lib/store/rows';
import {
  addTbTest,
  coverFor,
  coverOn,
  deleteTbTest,
  heldBeside,
  listTbTests,
  tbCoverFor,
  tbStatus,
  type TbCover,
  type TbResult,
  type TbTestRecord,
} from './tb';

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
])('cover: %s', async (_, animal, given, day, validUntil, daysLeft) => {
  await save((db) => insert(db, 'tb_tests', given));
  expect(coverFor(animal, await listTbTests(), day)).toMatchObject({ needsTest: true, validUntil, daysLeft });
});

/** A day of March 2026, or one so many days after its end. */
const march = (day: number) => addDays('2026-02-28', day);

/** Writes down tests and moves in this order, each as "day of March, who, what", and gives the tests. */
async function testsAfter(happened: string) {
  for (const one of happened.split(', ')) {
    const [day, who = '', what] = one.split(' ');
    const date = march(Number(day));
    const ids = who === 'herd' ? null : [...who.replace('-', '')];
    if (what === 'off' || what === 'on') await recordMovements(ids ?? [], { direction: what, place: 'Mart', date });
    else if (what === 'unlisted') await markGone([(await getAnimal(who))!], 'moved_off', date);
    else await addTbTest({ testedOn: date, kind: ids ? 'some' : 'herd', animalIds: ids, result: what as TbResult });
  }
  return listTbTests();
}

/** Cows a and b, a calf c that is old enough for a test from 34 March on, and n that came on 2 March. */
const HERD = [
  { id: 'a', dob: '2020-01-01' },
  { id: 'b', dob: '2020-01-01' },
  { id: 'c', dob: march(-8) },
  { id: 'n', arrivedOn: march(2) },
];

test.each([
  ['reactors keep everyone, whatever cleared them before', '3 herd clear, 10 b reactors', 10, '', 'abcn'],
  ['… from the day of that test on', '3 herd clear, 10 b reactors', 9, 'abcn', ''],
  ['… until the whole herd is clear', '10 herd reactors, 11 herd clear', 11, 'abcn', ''],
  ['… not by a clear test of some', '10 b reactors, 71 abcn clear', 300, '', 'abcn'],
  ['… nor by one of the same day', '10 b reactors, 10 herd clear', 12, '', 'abcn'],
  ['… nor where one was doubtful', '10 b reactors, 71 herd clear, 71 a inconclusive', 73, '', 'abcn'],
  ['… and who was clear before isn’t after', '9 c clear, 10 b reactors, 20 herd clear', 36, 'abn', ''],

  ['an inconclusive test keeps those that it names', '3 herd clear, 10 bc inconclusive', 12, 'an', 'bc'],
  ['… until a test clears them by name', '10 ab inconclusive, 20 ac clear', 20, 'ac', 'b'],
  ['… or with the herd', '10 ab inconclusive, 20 herd clear', 20, 'abcn', ''],
  ['… for good, wherever they go then', '5 b inconclusive, 6 herd clear, 8 b off, 20 b on', 20, 'acn', ''],
  ['… a later one keeps them again', '10 b inconclusive, 11 b clear, 12 b inconclusive', 12, 'c', 'b'],
  ['… of one day the clear test counts least', '10 b inconclusive, 10 herd clear', 10, 'acn', 'b'],

  ['a doubt that names nobody keeps everyone', '9 herd clear, 10 herd inconclusive', 300, '', 'abcn'],
  ['… also where some were tested', '9 herd clear, 10 - inconclusive', 12, '', 'abcn'],
  ['… also who is clear within sixty days', '10 herd inconclusive, 69 herd clear', 80, '', 'abcn'],
  ['… until any is clear later on', '10 herd inconclusive, 70 b clear', 70, 'b', ''],

  ['home within a week, it was never away', '3 herd clear, 9 a off, 16 a on', 16, 'abcn', ''],
  ['… after longer it came anew', '3 herd clear, 9 a off, 17 a on', 17, 'bcn', ''],
  ['… nor if the herd was tested meanwhile', '3 herd clear, 9 a off, 10 herd clear, 12 a on', 12, 'bcn', ''],
  ['… also where that is written down later', '3 herd clear, 9 a off, 12 a on, 10 herd clear', 12, 'bcn', ''],
  [
    '… nor does a list keep it away',
    '10 a unlisted, 9 a off, 9 a on, 12 herd clear, 15 a off, 16 a on',
    16,
    'abcn',
    '',
  ],
  ['… nor if it left on that day: tests are read later', '9 a off, 12 a on, 9 herd clear', 12, 'bcn', ''],
  ['… but it was here on the day it came home', '9 a off, 12 a on, 12 herd clear', 12, 'abcn', ''],
  ['… and between two trips', '4 a off, 5 a on, 9 a off, 11 a on, 7 herd clear', 12, 'abcn', ''],
  ['… a later test by name covers it', '9 a off, 12 a on, 10 herd clear, 13 a clear', 13, 'abcn', ''],
  ['… what it missed ends no doubt', '5 b inconclusive, 9 b off, 10 herd clear, 12 b on', 12, 'acn', 'b'],
])('who may go, and who needs a licence: %s', async (_, happened, day, free, held) => {
  await keepAnimals(...HERD);
  const tests = await testsAfter(happened);
  const animals = await listAnimals();
  const stand = (region: string) => {
    setPack(region);
    const coverOf = coverOn(tests, march(day));
    const those = (are: (cover: TbCover) => unknown) =>
      animals.flatMap((animal) => (are(coverOf(animal)) ? animal.id : [])).sort();
    return {
      free: those(({ needsTest, validUntil }) => !needsTest || validUntil).join(''),
      held: those(({ heldBy }) => heldBy).join(''),
    };
  };
  expect(stand('GB-ENG')).toEqual({ free, held });
  expect(stand('GB-SCT').held).toBe(held);
});

test('a calf under 42 days needs no test, nor does any animal where the region asks for none', async () => {
  expect(coverFor(calf, [], '2026-03-14').needsTest).toBe(false);
  expect(coverFor(calf, [], '2026-03-15').needsTest).toBe(true);
  setPack('GB-SCT');
  expect(coverFor(cow, await testsAfter('1 herd clear'), '2026-03-15')).toEqual({
    needsTest: false,
    validUntil: null,
    daysLeft: null,
  });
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

  await keepAnimals({ id: 'young', dob: '2026-04-10' });
  await addTbTest({ testedOn: '2026-04-16', kind: 'some', result: 'inconclusive', animalIds: ['b'] });
  expect(await tbStatus()).toMatchObject({ covered: 1, uncovered: 2, held: 1, heldBy: { result: 'inconclusive' } });
  await addTbTest({ testedOn: '2026-04-16', kind: 'some', result: 'reactors', animalIds: ['a'] });
  expect(await tbStatus()).toMatchObject({ covered: 0, uncovered: 4, held: 4, heldBy: { result: 'reactors' } });

  for (const { id } of await listTbTests()) await deleteTbTest(id);
  expect(await tbStatus()).toMatchObject({ last: null, covered: 0, uncovered: 3 });
});

test('a test that goes on record just after midnight in summer counts at once', async () => {
  vi.setSystemTime('2026-07-09T23:30:00Z');
  await keepAnimals({ id: 'a' });
  await addTbTest({ testedOn: '2026-07-10', kind: 'herd', result: 'clear' });
  expect([(await tbStatus()).covered, (await tbCoverFor('a')).daysLeft]).toEqual([1, 60]);
});

test.each([
  ['of some', 'some', 32, '10 herd reactors', 10, 4],
  ['of the herd', 'herd', 32, '10 herd reactors', null, 0],
  ['written down late', 'herd', 1, '10 herd reactors, 33 herd clear', null, 0],
  ['too soon after a doubt', 'herd', 32, '10 herd inconclusive', 10, 4],
  ['of a herd in which two were doubtful', 'herd', 32, '32 ab inconclusive', null, 2],
] as const)('a clear test %s is told of what still keeps cattle here', async (_, kind, day, happened, allBy, head) => {
  await keepAnimals(...HERD);
  const test = { kind, testedOn: march(day), result: 'clear' } as const;
  const held = heldBeside(test, await testsAfter(happened), await listAnimals(), '2026-04-16');
  expect([held.allBy?.testedOn, held.head]).toEqual([allBy ? march(allBy) : undefined, head]);
});
