import { beforeEach, expect, test, vi } from 'vitest';
import { animal, keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { select, write } from '@/lib/store/db';
import { setMeta, setMetaText } from '@/lib/store/meta';
import { ageLabel, bornBy, monthsOld } from './ages';
import type { AnimalRecord } from './animals';
import {
  getMoveRule,
  getStoreMonths,
  getFinishAges,
  groupRules,
  setMoveRule,
  setStoreMonths,
  type GroupMoveKind,
} from './groupRules';
import {
  advanceGroups,
  calvesToWean,
  closeToFinishing,
  heifersAwaitingDecision,
  nextGroup,
  steersAwaitingDecision,
  upcomingGroupMoves,
  youngstockToStore,
} from './groups';

freshFarm();
const itIs = (day: string) => vi.setSystemTime(`${day}T12:00:00Z`);
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  itIs('2027-07-01');
  return () => vi.useRealTimers();
});

const steer = { sex: 'male', maleType: 'steer' } as const;
const bull = { sex: 'male', maleType: 'bull' } as const;
const heifer = { sex: 'female', femaleType: 'heifer' } as const;

test.each<[string, Partial<AnimalRecord>, GroupMoveKind | null, string | null]>([
  ['a steer of 18 months', { ...steer, dob: '2026-01-01', groupName: 'Store cattle' }, null, 'Finishers'],
  ['a steer a day younger', { ...steer, dob: '2026-01-02', groupName: 'Store cattle' }, null, null],
  ['a bull of 16 months', { ...bull, dob: '2026-03-01', groupName: 'Store cattle' }, null, 'Finishers'],
  ['a bull of 16 months', { ...bull, dob: '2026-03-01', groupName: 'Store cattle' }, 'steer', null],
  ['a heifer of 17 months', { ...heifer, dob: '2026-02-01', groupName: 'Store cattle' }, null, null],
  ['a heifer of 17 months', { ...heifer, dob: '2026-02-01', groupName: 'Youngstock' }, null, 'Store cattle'],
  ['a heifer of 17 months', { ...heifer, dob: '2026-02-01', groupName: 'Youngstock' }, 'store', null],
  ['a calf of 8 weeks', { dob: '2027-05-06', groupName: 'Calf' }, null, 'Youngstock'],
  ['a calf a day younger', { dob: '2027-05-07', groupName: 'Calf' }, null, null],
  ['a calf of 10 weeks', { dob: '2027-04-22', groupName: 'Calf' }, 'wean', null],
  ['one of 10 weeks without a group', { dob: '2027-04-22' }, 'wean', 'Youngstock'],
  ['one of another group', { dob: '2027-04-22', groupName: 'Bulls' }, null, 'Youngstock'],
  ['a finisher that is too young', { ...steer, dob: '2027-04-22', groupName: 'Finishers' }, null, null],
  ['one whose day of birth is none', { dob: '', groupName: 'Calf' }, null, null],
])('%s, %o, where %s is left to the farmer, moves to %s', async (_, given, ask, to) => {
  if (ask) await setMoveRule(ask, 'ask');
  expect(nextGroup(animal(given), await groupRules(), '2027-07-01')).toBe(to);
});

test('cattle move up once, whoever asks how often, and a first group comes in silence', async () => {
  await keepAnimals(
    { dob: '2027-02-01' },
    { dob: '2027-05-06', groupName: 'Calf', breed: 'LIM' },
    { dob: '2027-05-06', groupName: 'Calf', tag: '', damTag: 'UK7' },
    { dob: '2020-01-01', groupName: 'Breeding' },
    { dob: '2020-01-01', groupName: 'Calf', status: 'dead' },
  );
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  const [moves, again] = await Promise.all([advanceGroups(), advanceGroups()]);
  expect(moves).toEqual([
    { animalId: '1', tag: 'UK1', breed: 'LIM', from: 'Calf', to: 'Youngstock', months: 1 },
    { animalId: '2', tag: '', breed: null, from: 'Calf', to: 'Youngstock', months: 1 },
  ]);
  expect(again).toEqual([]);
  expect(notice).toHaveBeenCalledTimes(1);
  const groups = await select<{ groupName: string }>(undefined, 'SELECT groupName FROM animals ORDER BY id');
  expect(groups.map(({ groupName }) => groupName)).toEqual([...Array(3).fill('Youngstock'), 'Breeding', 'Calf']);
  expect(await select(undefined, 'SELECT id, details FROM events ORDER BY id')).toEqual([
    { id: 'move-1-Youngstock-2027-07-01', details: 'UK1 hit 1 month — moved into Youngstock' },
    { id: 'move-2-Youngstock-2027-07-01', details: 'Untagged calf — dam UK7 hit 1 month — moved into Youngstock' },
  ]);

  await write((db) => db.run(`UPDATE animals SET groupName = 'Calf' WHERE id = '1'`)); // as another phone still has it
  await advanceGroups();
  expect(await select(undefined, 'SELECT id FROM events')).toHaveLength(2);

  notice.mockClear();
  await write((db) => db.run(`UPDATE animals SET groupName = NULL WHERE id = '0'`));
  expect(await advanceGroups()).toEqual([]);
  expect(notice).not.toHaveBeenCalled();
});

test('the farmer is asked about the cattle whose step is his', async () => {
  await keepAnimals(
    { ...heifer, dob: '2026-03-01', groupName: 'Store cattle' },
    { ...heifer, dob: '2026-03-02', groupName: 'Store cattle' },
    { sex: 'female', femaleType: 'cow', dob: '2020-01-01', groupName: 'Store cattle' },
    { ...steer, dob: '2026-01-01', groupName: 'Store cattle' },
    { ...bull, dob: '2026-03-01', groupName: 'Store cattle' },
    { dob: '2026-07-01', groupName: 'Youngstock' },
    { dob: '2027-05-06', groupName: 'Calf' },
    { dob: 'May', groupName: 'Calf' },
  );
  const asked = async () =>
    (await Promise.all([heifersAwaitingDecision(), steersAwaitingDecision(), youngstockToStore(), calvesToWean()])).map(
      (cattle) => cattle.map(({ id }) => id).join(),
    );
  expect(await asked()).toEqual(['0', '', '', '']);
  for (const kind of ['steer', 'store', 'wean'] as const) await setMoveRule(kind, 'ask');
  expect(await asked()).toEqual(['0', '3,4', '5', '6']);
});

test('the steps to come are listed from tomorrow up to the last day asked for', async () => {
  await setMoveRule('store', 'ask');
  await keepAnimals(
    { ...heifer, dob: '2026-08-01', groupName: 'Youngstock' }, // 12 months on 1 August, 16 on 1 December
    { ...bull, dob: '2026-03-31', groupName: 'Store cattle' }, // 16 months on 31 July
    { dob: '2027-05-06', groupName: 'Calf' }, // today
    { dob: '2027-05-07', groupName: 'Calf' },
  );
  const moves = async (days: number) =>
    (await upcomingGroupMoves(days)).map(({ id, to, dueDate }) => `${id} ${to} ${dueDate}`);
  expect(await moves(31)).toEqual(['3 Youngstock 2027-07-02', '1 Finishers 2027-07-31', '0 decideStore 2027-08-01']);
  expect(await moves(30)).toHaveLength(2);
  expect((await moves(153)).at(-1)).toBe('0 decision 2027-12-01');
  await setMoveRule('steer', 'ask');
  expect(await moves(30)).toContain('1 decideSteer 2027-07-31');
  expect((await closeToFinishing()).map(({ tag, daysLeft }) => [tag, daysLeft])).toEqual([['UK1', 30]]);
});

test('settings that make no sense count as absent', async () => {
  for (const [text, months] of [
    ['0', 12],
    ['abc', 12],
    ['-4', 12],
    ['10.5', 10],
  ] as const) {
    await setMetaText('storeMonths', text);
    expect(await getStoreMonths()).toBe(months);
  }
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  await setStoreMonths(14);
  expect(notice).not.toHaveBeenCalled();
  expect(await getStoreMonths()).toBe(14);
  await setMeta('heiferFinish', 'maybe');
  expect(await getMoveRule('heifer')).toBe('ask');
  expect(await getFinishAges()).toEqual({ female: 16, male: 18 });
  await setMeta('finishAgeMonths', 20);
  await setMeta('finishAgeMale', 22);
  expect(await getFinishAges()).toEqual({ female: 20, male: 22 });
});

test.each([
  ['2024-01-31', '2024-02-29', 0],
  ['2024-01-31', '2024-03-01', 1],
  ['2024-02-29', '2024-03-31', 1],
  ['2022-05-10', '2024-11-09', 29],
])('born %s is on %s %i months old', (dob, day, months) => {
  expect(monthsOld(dob, day)).toBe(months);
  expect(dob <= bornBy(day, months)).toBe(true);
  expect(dob <= bornBy(day, months + 1)).toBe(false);
});

test.each([
  ['2024-01-01', '2024-01-01', '0 days'],
  ['2024-01-01', '2024-01-02', '1 day'],
  ['2024-01-01', '2024-04-01', '91 days'],
  ['2024-01-01', '2024-04-02', '3 months, 1 day'],
  ['2024-01-01', '2024-07-01', '6 months'],
  ['2022-05-10', '2024-11-09', '29 months, 30 days'],
  ['2022-05-10', '2024-11-10', '30 months'],
  ['2024-08-31', '2025-02-28', '5 months, 28 days'],
  ['2024-08-31', '2025-03-01', '6 months, 1 day'],
  ['2024-01-02', '2024-01-01', null],
  ['', '2024-01-01', null],
  [null, '2024-01-01', null],
])('born %s is on %s: %s', (dob, day, label) => expect(ageLabel(dob, new Date(`${day}T10:00`))).toBe(label));
