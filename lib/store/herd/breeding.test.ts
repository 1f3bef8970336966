import { beforeEach, expect, test, vi } from 'vitest';
import { born } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { addDays } from '@/lib/base/days';
import { select } from '@/lib/store/db';
import { setFemaleType, type AnimalRecord } from './animals';
import {
  applyBreedingFromPull,
  breedingFor,
  breedingForPush,
  cowBreeding,
  driedOffTags,
  herdBreeding,
  recordBreeding,
  removeBreeding,
  sireBreedFor,
  type BreedingEvent,
  type NewBreeding,
} from './breeding';
import { breedingLists, breedingPerformance, cowStatus, type CowStatus } from './cowStatus';
import { flockBreeding } from './flockBreeding';

freshFarm();
const TODAY = '2027-07-01';
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse(`${TODAY}T12:00:00Z`) });
  return () => vi.useRealTimers();
});

const served = (happenedOn: string, sire: string | null = null) => ({ kind: 'served', happenedOn, sire }) as const;
const scan = (happenedOn: string, result: 'in_calf' | 'empty', weeks: number | null = null) =>
  ({ kind: 'scan', happenedOn, result, weeks }) as const;
const heat = (happenedOn: string) => ({ kind: 'heat', happenedOn }) as const;
const dryOff = (happenedOn: string) => ({ kind: 'dry_off', happenedOn }) as const;

const open: Partial<CowStatus> = { state: 'open', due: null, dueSure: false };
test.each<[string, Partial<BreedingEvent>[], string | null, Partial<CowStatus>]>([
  ['no records', [], null, { ...open, servedOn: null }],
  ['a service', [served('2025-03-01')], null, { state: 'served', due: '2025-12-09', dueSure: false }],
  ['a heat 17 days on', [served('2025-03-01'), heat('2025-03-18')], null, { state: 'served', lastHeat: '2025-03-18' }],
  ['a heat 18 days on', [served('2025-03-01'), heat('2025-03-19')], null, { ...open, servedOn: '2025-03-01' }],
  [
    'in calf by weeks',
    [served('2025-03-01'), scan('2025-05-01', 'in_calf', 10)],
    null,
    { due: '2025-11-30', dueSure: true },
  ],
  ['in calf', [served('2025-03-01'), scan('2025-05-01', 'in_calf')], null, { due: '2025-12-09', dueSure: true }],
  ['in calf, no service', [scan('2025-05-01', 'in_calf')], null, { state: 'in_calf', due: null, dueSure: false }],
  ['empty', [served('2025-03-01'), scan('2025-05-01', 'empty')], null, { state: 'empty', due: null, servedOn: null }],
  ['calved since', [served('2025-03-01'), dryOff('2025-10-01')], '2025-10-01', { ...open, driedOffOn: null }],
  ['a day that is none', [served('soon'), served('')], null, open],
])('a cow with %s', (_, events, lastCalved, status) =>
  expect(cowStatus({} as AnimalRecord, events as BreedingEvent[], lastCalved)).toMatchObject(status),
);

const cow = (status: Partial<CowStatus>) => ({ ...cowStatus({} as AnimalRecord, []), ...status });
const ago = (days: number) => addDays(TODAY, -days);

test('the work lists hold the cows whose day it is, to the day', () => {
  const lists = (status: Partial<CowStatus>, dairy = true) =>
    Object.entries(breedingLists([cow(status)], dairy, TODAY))
      .filter(([, cows]) => cows.length)
      .map(([name]) => name)
      .join();
  const carrying = (days: number) => ({ state: 'in_calf', due: ago(-days) }) as const;
  expect([61, 60, -30, -31].map((days) => lists(carrying(days), false))).toEqual(['', 'due', 'due', '']);
  expect([68, 67, 60].map((days) => lists(carrying(days)))).toEqual(['', 'dryOff', 'due,dryOff']);
  expect(lists({ ...carrying(67), driedOffOn: ago(1) })).toBe('');
  const waiting = (days: number) => lists({ state: 'served', servedOn: ago(days) });
  expect([34, 35, 150, 151].map(waiting)).toEqual(['', 'toScan', 'toScan', '']);
  expect([41, 42].map((days) => lists({ lastCalved: ago(days) }))).toEqual(['', 'noServe']);
  expect([22, 21].map((days) => lists({ lastHeat: ago(days) }))).toEqual(['', 'heats']);
  expect(lists({ lastHeat: ago(30), lastCalved: ago(60) })).toBe('empty');

  const two = breedingLists([cow(carrying(9)), cow(carrying(3))], false, TODAY);
  expect(two.due.map(({ due }) => due)).toEqual([ago(-3), ago(-9)]);
});

test('the fertility figures', () => {
  expect(breedingPerformance([], TODAY)).toMatchObject({ inCalfRate: null, hundredDay: null });
  const cows = [
    cow({ state: 'in_calf', lastCalved: ago(200), servedOn: ago(100) }),
    cow({ state: 'served', lastCalved: ago(200), servedOn: ago(99) }),
    cow({ state: 'empty', lastCalved: ago(366) }),
    cow({ lastCalved: ago(99) }),
  ];
  expect(breedingPerformance(cows, TODAY)).toEqual({
    inCalf: 1,
    empty: 1,
    awaitingScan: 1,
    notServed: 1,
    calved12m: 3,
    inCalfRate: 50,
    hundredDay: 50,
  });
});

const birth = (tag: string, dob: string, damTag = '') => born(tag, { dob, damTag });
const of = (animal: AnimalRecord, event: Partial<BreedingEvent>) =>
  ({ species: 'cattle', animalId: animal.id, animalTag: animal.tag, ...event }) as NewBreeding;

test('the herd is its cows, its yearlings and those with records, each since her last calving', async () => {
  const dam = await birth('UK1', '2020-01-01');
  const yearling = await birth('UK2', ago(365));
  await birth('UK3', ago(364));
  const early = await birth('UK4', ago(300));
  const marked = await birth('UK5', ago(300));
  await setFemaleType(marked.id, 'cow');
  const untagged = await birth('', ago(400));
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  await recordBreeding([of(dam, dryOff(ago(60))), of(dam, served(ago(310))), of(early, heat(ago(5)))]);
  await recordBreeding([]);
  expect(notice).toHaveBeenCalledTimes(1);
  const herd = async () => (await herdBreeding()).map(({ animal }) => animal.id).sort();
  expect(await herd()).toEqual([dam.id, yearling.id, early.id, marked.id, untagged.id].sort());
  expect(await driedOffTags()).toEqual(new Set(['UK1']));
  expect(await cowBreeding(dam)).toMatchObject({ state: 'served', driedOffOn: ago(60), lastCalved: null });

  await birth('', ago(20), 'uk 1'); // dead or sold, a calf still tells when she calved
  await birth('', ago(700), 'UK1');
  expect(await driedOffTags()).toEqual(new Set());
  expect(await cowBreeding(dam)).toMatchObject({ state: 'open', lastCalved: ago(20) });
  expect((await herdBreeding()).find(({ animal }) => animal.id === dam.id)).toMatchObject({ lastCalved: ago(20) });

  const [latest] = await breedingFor(dam.id);
  expect(latest).toMatchObject({ kind: 'dry_off', id: expect.stringMatching(/^br-\w+-\w{6}$/) });
  await removeBreeding(latest!.id);
  expect(await breedingFor(dam.id)).toHaveLength(1);
  expect(await select(undefined, 'SELECT tbl FROM pending_deletes')).toEqual([{ tbl: 'breeding' }]);
});

test('a calf takes the breed of the last service before it, if that names one', async () => {
  const dam = await birth('UK 1', '2020-01-01');
  await recordBreeding([of(dam, served('2026-01-01', 'LIM')), of(dam, served('2026-02-01', 'Big Ben'))]);
  expect(await sireBreedFor('uk1', '2026-01-31')).toBe('LIM');
  expect(await sireBreedFor('uk1', '2026-02-01')).toBeNull();
  expect(await sireBreedFor('', '2026-02-01')).toBeNull();
});

test('pulled rows replace those here, and one that lacks what it needs is passed over', async () => {
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  const row = { id: 'a', species: 'cattle', kind: 'heat', happenedOn: '2026-01-01', createdAt: 'x' };
  await applyBreedingFromPull({ breeding: [row, null, { ...row, id: 'b', kind: null }, { ...row, id: null }] });
  await applyBreedingFromPull({ breeding: [{ ...row, note: 'Standing' }] });
  await applyBreedingFromPull({});
  expect((await breedingForPush()).breeding).toMatchObject([{ id: 'a', note: 'Standing' }]);
  expect(notice).not.toHaveBeenCalled();
});

test('each sheep group has its latest tupping, scan and lambing', async () => {
  const flock = (groupKey: string, kind: BreedingEvent['kind'], happenedOn: string, counts?: object | string) =>
    ({
      species: 'sheep',
      groupKey,
      kind,
      happenedOn,
      counts: typeof counts === 'object' ? JSON.stringify(counts) : counts,
    }) as const;
  await recordBreeding([
    flock('Ewes', 'tup_out', '2023-11-01'),
    flock('Ewes', 'tup_in', '2024-10-01', { head: 100, from: 7 }),
    flock('Ewes', 'flock_scan', '2025-01-05', { empty: 10, singles: 40, twins: 45, triplets: 5 }),
    flock('Hoggs', 'tup_out', '2024-11-10'),
    flock('Hoggs', 'flock_scan', '2025-01-05', '{'),
  ]);
  expect(await flockBreeding()).toMatchObject([
    {
      group: 'Ewes',
      ramsIn: '2024-10-01',
      ramsOut: null,
      lambingFrom: '2025-02-25',
      lambingTo: '2025-03-31',
      head: 100,
      from: null,
      scan: { on: '2025-01-05', twins: 45, lambs: 145, percent: 145 },
    },
    { group: 'Hoggs', ramsIn: null, lambingFrom: null, lambingTo: '2025-04-06', scan: null },
  ]);
});
