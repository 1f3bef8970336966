import { beforeEach, expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { setPack } from '@/lib/base/regions';
import {
  addTbTest,
  coverFor,
  coverOn,
  deleteTbTest,
  listTbTests,
  reactorsBeside,
  tbCoverFor,
  tbStatus,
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
])('cover: %s', (_, animal, given, day, validUntil, daysLeft) =>
  expect(coverFor(animal, [given], day)).toMatchObject({ needsTest: true, validUntil, daysLeft }),
);

/** The tests of a farm, each a line "day kind result", as listed: the newest first. */
const testsOf = (...lines: string[]) =>
  lines
    .map((line, i): TbTestRecord => {
      const [day, ids, result] = line.split(' ') as [string, string, TbTestRecord['result']];
      const who = ids === 'herd' ? null : JSON.stringify(ids.split('').filter((id) => id !== '-'));
      return { ...herdTest, testedOn: `2026-${day}`, kind: who ? 'some' : 'herd', animalIds: who, result, id: `${i}` };
    })
    .reverse();

test.each<[what: string, tests: string[], day: string, kept: string]>([
  ['reactors keep everyone, whatever cleared them before', ['03-01 herd clear', '03-10 b reactors'], '03-10', 'abc'],
  ['… from the day of that test on', ['03-01 herd clear', '03-10 b reactors'], '03-09', ''],
  ['… until the whole herd is clear', ['03-10 herd reactors', '03-11 herd clear'], '03-11', ''],
  ['… not by a clear test of some', ['03-10 b reactors', '05-10 abc clear'], '05-11', 'abc'],
  ['… nor by one of the same day', ['03-10 b reactors', '03-10 herd clear'], '03-12', 'abc'],
  ['… nor after the sixty days', ['03-10 herd reactors'], '12-31', 'abc'],
  ['an inconclusive test keeps those that it names', ['03-01 herd clear', '03-10 b inconclusive'], '03-12', 'b'],
  ['… or everyone', ['03-01 herd clear', '03-10 herd inconclusive'], '03-12', 'abc'],
  ['… also where it names nobody', ['03-01 herd clear', '03-10 - inconclusive'], '03-12', 'abc'],
  ['… until a test clears them by name', ['03-10 ab inconclusive', '03-20 ac clear'], '03-20', 'b'],
  ['… or any, where it named nobody', ['03-10 herd inconclusive', '03-20 ac clear'], '03-20', ''],
  ['… or with the herd', ['03-10 ab inconclusive', '03-20 herd clear'], '03-20', ''],
  ['… a later one keeps them again', ['03-10 b inconclusive', '03-11 b clear', '03-12 b inconclusive'], '03-12', 'b'],
  ['of one day the clear test counts least', ['03-10 b inconclusive', '03-10 herd clear'], '03-10', 'b'],
  ['… after reactors, too', ['03-01 a reactors', '03-10 herd clear', '03-10 herd inconclusive'], '03-20', 'abc'],
])('who has to stay: %s', (_, lines, day, kept) => {
  const tests = testsOf(...lines);
  const born = { a: '2020-01-01', b: '2020-01-01', c: '2026-02-20' }; // the last is a young calf
  const stay = (region: string) => {
    setPack(region);
    const coverOf = coverOn(tests, `2026-${day}`);
    return Object.entries(born)
      .filter(([id, dob]) => {
        const { needsTest, validUntil, heldBy } = coverOf({ id, dob, arrivedOn: null });
        expect(!!heldBy && (!needsTest || !!validUntil)).toBe(false);
        return heldBy;
      })
      .map(([id]) => id)
      .join('');
  };
  expect([stay('GB-ENG'), stay('GB-SCT')]).toEqual([kept, kept]);
});

test('a clear test from before a doubt or reactors covers nobody any more, also once they are over', () => {
  const doubted = testsOf('03-01 herd clear', '03-10 herd inconclusive', '03-20 b clear');
  expect(coverFor(cow, doubted, '2026-03-20')).toEqual({ needsTest: true, validUntil: null, daysLeft: null });

  const tests = testsOf('03-01 a clear', '03-10 herd reactors', '03-20 herd clear');
  const born = (dob: string) => coverFor({ id: 'a', dob, arrivedOn: null }, tests, '2026-04-01').validUntil;
  expect([born('2020-01-01'), born('2026-02-10')]).toEqual(['2026-05-19', null]);
});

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
] as const)('a clear test %s is told of the reactors that still keep the herd here', (_, kind, testedOn, tests, day) =>
  expect(reactorsBeside({ kind, testedOn, result: 'clear' }, testsOf(...tests), '2026-04-16')?.testedOn).toBe(day),
);
