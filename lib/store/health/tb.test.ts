import { beforeEach, expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { setPack } from '@/lib/base/regions';
import { save } from '@/lib/store/db';
import { listAnimals, recordMovements } from '@/lib/store/herd/animals';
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

/** Writes down tests and moves in this order, each a line "day who what", and gives the tests. */
async function testsAfter(...lines: string[]) {
  for (const line of lines) {
    const [day, who = '', what] = line.split(' ');
    const date = `2026-${day}`;
    const ids = who === 'herd' ? null : [...who.replace('-', '')];
    if (what === 'off' || what === 'on') await recordMovements(ids ?? [], { direction: what, place: 'Mart', date });
    else await addTbTest({ testedOn: date, kind: ids ? 'some' : 'herd', animalIds: ids, result: what as TbResult });
  }
  return listTbTests();
}

test.each<[what: string, lines: string[], day: string, free: string, held: string]>([
  [
    'reactors keep everyone, whatever cleared them before',
    ['03-03 herd clear', '03-10 b reactors'],
    '03-10',
    '',
    'abcn',
  ],
  ['… from the day of that test on', ['03-03 herd clear', '03-10 b reactors'], '03-09', 'abcn', ''],
  ['… until the whole herd is clear', ['03-10 herd reactors', '03-11 herd clear'], '03-11', 'abcn', ''],
  ['… not by a clear test of some', ['03-10 b reactors', '05-10 abcn clear'], '12-31', '', 'abcn'],
  ['… nor by one of the same day', ['03-10 b reactors', '03-10 herd clear'], '03-12', '', 'abcn'],
  [
    '… nor where one was doubtful',
    ['03-10 b reactors', '05-10 herd clear', '05-10 a inconclusive'],
    '05-12',
    '',
    'abcn',
  ],
  [
    '… and who was clear before isn’t after',
    ['03-09 c clear', '03-10 b reactors', '03-20 herd clear'],
    '04-05',
    'abn',
    '',
  ],

  [
    'an inconclusive test keeps those that it names',
    ['03-03 herd clear', '03-10 bc inconclusive'],
    '03-12',
    'an',
    'bc',
  ],
  ['… until a test clears them by name', ['03-10 ab inconclusive', '03-20 ac clear'], '03-20', 'ac', 'b'],
  ['… or with the herd', ['03-10 ab inconclusive', '03-20 herd clear'], '03-20', 'abcn', ''],
  [
    '… a later one keeps them again',
    ['03-10 b inconclusive', '03-11 b clear', '03-12 b inconclusive'],
    '03-12',
    'c',
    'b',
  ],
  ['… of one day the clear test counts least', ['03-10 b inconclusive', '03-10 herd clear'], '03-10', 'acn', 'b'],

  ['a doubt that names nobody keeps everyone', ['03-09 herd clear', '03-10 herd inconclusive'], '12-31', '', 'abcn'],
  ['… also where some were tested', ['03-09 herd clear', '03-10 - inconclusive'], '03-12', '', 'abcn'],
  ['… also who is clear sooner than a retest', ['03-10 herd inconclusive', '05-08 herd clear'], '05-20', '', 'abcn'],
  ['… until any is clear from sixty days later on', ['03-10 herd inconclusive', '05-09 b clear'], '05-09', 'b', ''],

  ['home within a week, it was never away', ['03-03 herd clear', '03-09 a off', '03-16 a on'], '03-16', 'abcn', ''],
  ['… after longer it came anew', ['03-03 herd clear', '03-09 a off', '03-17 a on'], '03-17', 'bcn', ''],
  [
    '… nor is it in a test of the herd meanwhile',
    ['03-03 herd clear', '03-09 a off', '03-10 herd clear', '03-12 a on'],
    '03-12',
    'bcn',
    '',
  ],
  [
    '… also where that is written down later',
    ['03-03 herd clear', '03-09 a off', '03-12 a on', '03-10 herd clear'],
    '03-12',
    'bcn',
    '',
  ],
  ['… but on the day it left it was', ['03-09 a off', '03-12 a on', '03-09 herd clear'], '03-12', 'abcn', ''],
  [
    '… and between two trips',
    ['03-04 a off', '03-05 a on', '03-09 a off', '03-11 a on', '03-07 herd clear'],
    '03-12',
    'abcn',
    '',
  ],
  [
    '… a later test by name covers it',
    ['03-09 a off', '03-12 a on', '03-10 herd clear', '03-13 a clear'],
    '03-13',
    'abcn',
    '',
  ],
  [
    '… what it missed ends no doubt',
    ['03-05 b inconclusive', '03-09 b off', '03-10 herd clear', '03-12 b on'],
    '03-12',
    'acn',
    'b',
  ],
])('who may go, and who needs a licence: %s', async (_, lines, day, free, held) => {
  const old = { dob: '2020-01-01' };
  await keepAnimals(
    { id: 'a', ...old },
    { id: 'b', ...old },
    { id: 'c', dob: '2026-02-20' },
    { id: 'n', arrivedOn: '2026-03-02' },
  );
  const tests = await testsAfter(...lines);
  const animals = (await listAnimals()).sort((one, other) => one.id.localeCompare(other.id));
  const stand = (region: string) => {
    setPack(region);
    const coverOf = coverOn(tests, `2026-${day}`);
    const found = animals.map((animal) => ({ ...coverOf(animal), id: animal.id }));
    const idsOf = (those: typeof found) => those.map(({ id }) => id).join('');
    return {
      free: idsOf(found.filter(({ needsTest, validUntil }) => !needsTest || validUntil)),
      held: idsOf(found.filter(({ heldBy }) => heldBy)),
    };
  };
  expect(stand('GB-ENG')).toEqual({ free, held });
  expect(stand('GB-SCT').held).toBe(held);
});

test('a calf under 42 days needs no test, nor does any animal where the region asks for none', async () => {
  expect(coverFor(calf, [], '2026-03-14').needsTest).toBe(false);
  expect(coverFor(calf, [], '2026-03-15').needsTest).toBe(true);
  setPack('GB-SCT');
  expect(coverFor(cow, await testsAfter('03-01 herd clear'), '2026-03-15')).toEqual({ needsTest: false, validUntil: null, daysLeft: null });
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
  ['of some', 'some', '2026-04-01', ['03-10 herd reactors'], '2026-03-10'],
  ['of the herd', 'herd', '2026-04-01', ['03-10 herd reactors'], undefined],
  ['written down late', 'herd', '2026-03-01', ['03-10 herd reactors', '04-02 herd clear'], undefined],
  ['too soon after a doubt', 'herd', '2026-04-01', ['03-10 herd inconclusive'], '2026-03-10'],
] as const)('a clear test %s is told of what still keeps the herd here', async (_, kind, testedOn, lines, day) => {
  const tests = await testsAfter(...lines);
  expect(heldBeside({ kind, testedOn, result: 'clear' }, tests, '2026-04-16')?.testedOn).toBe(day);
});
