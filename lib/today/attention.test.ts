import { beforeEach, expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { packFor } from '@/lib/base/regions';
import { write } from '@/lib/store/db';
import { setFarmAssured } from '@/lib/store/health/assurance';
import { setMoveRule } from '@/lib/store/herd/groupRules';
import { setFilingManagedByUs } from '@/lib/store/herd/reports';
import { insertAll, type NewRow } from '@/lib/store/rows';
import type { Table } from '@/lib/store/schema';
import { beginVisit, readDue, UNREAD, type Attention } from './attention';
import { attentionRows, type AttentionItem, type Due } from './rows';

freshFarm();
process.env.TZ = 'Europe/London';
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  return () => vi.useRealTimers();
});

type Farm = { [T in Table]?: Partial<NewRow<T>>[] };

/** What every row of a table must have, where a case doesn't say. */
const USUAL: { [T in Table]?: object } = {
  animals: { species: 'cattle', status: 'on_farm', passportAppliedAt: '2020-01-01', maleType: 'steer', sex: 'male' },
  treatments: {
    product: 'Draxxin',
    batch: 'B1',
    treatedAt: '2024-01-01',
    withdrawalEnd: '2024-01-01',
    withdrawalDays: 0,
  },
  reports: { animalTag: 'UK1', kind: 'death', happenedAt: '2024-01-01' },
  events: { type: 'group_move' },
};

const keep = (farm: Farm) =>
  write(async (db) => {
    for (const [table, rows] of Object.entries(farm) as [Table, object[]][])
      await insertAll(
        db,
        table,
        rows.map((row, i) => ({ id: `${i + 1}`, createdAt: '2024-01-01', ...USUAL[table], ...row }) as never),
      );
  });

const cow = (tag: string, more: Partial<NewRow<'animals'>> = {}) => ({ tag, ...more });
const calf = (tag: string, dob: string) => cow(tag, { dob, passportAppliedAt: null, groupName: 'Calf' });

const path = (target: AttentionItem['target']) => {
  if (typeof target !== 'object') return target ?? 'nowhere';
  const { id, ...query } = (target.params ?? {}) as Record<string, string>;
  const search = new URLSearchParams(query).toString();
  return target.pathname!.replace('[id]', id ?? '') + (search && `?${search}`);
};

/** What a screen shows at a moment, a line a row. */
async function rowsAt(moment: string, readOnly = true) {
  vi.setSystemTime(moment.includes('T') ? moment : `${moment}T12:00Z`);
  let held: Attention = UNREAD;
  const hold = (news: Partial<Attention>) => void (held = { ...held, ...news });
  await beginVisit(hold, readOnly);
  await readDue(hold);
  expect(held).toMatchObject({ loaded: true, incomplete: false });
  return attentionRows(held, moment.slice(0, 10)).map(
    ({ level, icon, lead, text = '', more = [], target }) =>
      `${level} ${icon}: ${[lead + text, ...more].join(' · ')} → ${path(target)}`,
  );
}

const bull = cow('UK5', { dob: '2023-10-31', maleType: 'bull', groupName: 'Store cattle' });
const steer = cow('UK6', { dob: '2022-08-31', breed: 'Limousin', groupName: 'Finishers' });
const bill = { payee: 'Mill Vets', amount: 1200, paid: 0, confirmed: 1 };
const job = { machine: 'Loader', job: 'Oil Change', doneOn: '2024-01-01' };

// The farm, then days with the rows that they bring.
const CASES: [string, Farm, Record<string, string[]>][] = [
  [
    'a passport over the leap day',
    { animals: [calf('UK1', '2024-02-02')] },
    {
      '2024-02-10': ['green calendar: UK1 — passport due on 29 Feb → /animal/1'],
      '2024-02-22': ['amber calendar: UK1 — passport due on 29 Feb → /animal/1'],
      '2024-02-26': ['amber calendar: UK1 — passport due on Thursday → /animal/1'],
      '2024-02-28': ['amber calendar: UK1 — passport due tomorrow → /animal/1'],
      '2024-02-29': ['amber calendar: UK1 — passport due today → /animal/1'],
      '2024-03-01': ['red calendar: UK1 — passport 1 days overdue → /animal/1'],
    },
  ],
  [
    'a passport over the change to summer time, a little before and after midnight in Britain',
    { animals: [calf('UK1', '2025-03-03')] },
    {
      '2025-03-29T23:59Z': ['amber calendar: UK1 — passport due tomorrow → /animal/1'],
      '2025-03-30T00:30Z': ['amber calendar: UK1 — passport due today → /animal/1'],
      '2025-03-30T23:30Z': ['amber calendar: UK1 — passport due today → /animal/1'],
      '2025-03-31T00:30Z': ['red calendar: UK1 — passport 1 days overdue → /animal/1'],
    },
  ],
  [
    'several passports around the change to winter time',
    { animals: [calf('UK1', '2025-09-28'), calf('', '2025-10-06'), calf('UK3', '2025-10-07')] },
    {
      '2025-10-24': ['amber calendar: 3 more to tell them about → /livestock?focus=passports'],
      '2025-10-26': [
        'red calendar: 1 calf birth not told to BCMS, passport late · 2 more to tell them about → /livestock?focus=passports',
      ],
      '2025-11-03': [
        'red calendar: 2 calf births not told to BCMS, passports late · 1 more to tell them about → /livestock?focus=passports',
      ],
      '2025-11-04': ['red calendar: 3 calf births not told to BCMS, passports late → /livestock?focus=passports'],
    },
  ],
  [
    // 16 months after 31 October is 31 February, and so 3 March
    'a bull and a steer whose months end on days that the calendar lacks',
    { animals: [bull, steer] },
    {
      '2025-02-15': [],
      '2025-02-16': [
        'green cow: UK5 — bull, 16 months on 3 Mar. Book him in. → /animal/1',
        'green cow: UK6 — 30 months on 3 Mar. Book the abattoir. → /animal/2',
      ],
      '2025-03-04': [
        'red cow: UK5 — bull, past 16 months. Out of spec for young bull. → /animal/1',
        'red cow: UK6 — past 30 months, out of spec. Book the abattoir. → /animal/2',
      ],
    },
  ],
  [
    'several of each',
    { animals: [bull, { ...bull, dob: '2023-11-05' }, steer, { ...steer, dob: '2022-09-05' }] },
    {
      '2025-03-04': [
        'red cow: 1 bull past 16 months · 1 bull coming up to 16 months → /livestock?focus=bulls',
        'red cow: 1 animal past 30 months · 1 coming up to 30 months → /livestock?focus=thirty',
      ],
      '2025-03-06': [
        'red cow: 2 bulls past 16 months → /livestock?focus=bulls',
        'red cow: 2 animals past 30 months → /livestock?focus=thirty',
      ],
    },
  ],
  [
    'reports to BCMS at the end of a year',
    {
      reports: [
        { dueDate: '2025-12-31' },
        { dueDate: '2026-01-03' },
        { dueDate: '2025-12-20', reportedAt: '2025-12-20' },
      ],
    },
    {
      '2025-12-28': ['amber gate: 2 to tell BCMS — due on Wednesday. Tap to file. → /to-file'],
      '2025-12-31': ['amber gate: 2 to tell BCMS — due today. Tap to file. → /to-file'],
      '2026-01-01': ['red gate: 2 to tell BCMS — 1 already overdue. Tap to file. → /to-file'],
    },
  ],
  [
    'a dead cow’s passport, once BCMS was told of her death',
    { reports: [{ happenedAt: '2025-03-01', dueDate: '2025-03-08', reportedAt: '2025-03-02' }] },
    {
      '2025-03-06': ['amber gate: 1 passport to post back — due on Saturday. → /to-file'],
      '2025-03-09': ['red gate: 1 passport to post back — 1 already overdue. → /to-file'],
      '2025-04-06': [], // it has gone, though nobody ticked it off
    },
  ],
  [
    'bills, of which the first two count, and one that came by e-mail',
    {
      bills: [
        { ...bill, dueDate: '2025-03-31' },
        { ...bill, dueDate: '2025-04-01', payee: 'Ridge Feeds', amount: null },
        { ...bill, dueDate: '2025-04-02' },
        { ...bill, dueDate: '2025-04-02', confirmed: 0 },
      ],
    },
    {
      '2025-04-01': [
        'red pound: Mill Vets — bill OVERDUE since 31/03/2025 (£1,200.00) → /ledger?kind=bills&bill=1&show=due',
        "amber barn: 1 bill came in by email — have a look and say if it's right. → /ledger?kind=bills&show=check",
        'amber pound: Ridge Feeds — bill due 01/04/2025 → /ledger?kind=bills&bill=2&show=due',
      ],
    },
  ],
  [
    'a machine’s service',
    { machine_jobs: [{ ...job, nextDue: '2025-03-31' }] },
    {
      '2025-03-16': [],
      '2025-03-17': ['green tractor: Loader — oil change due 2025-03-31 → /machines'],
      '2025-03-24': ['amber tractor: Loader — oil change due 2025-03-31 → /machines'],
      '2025-03-31': ['red tractor: Loader — oil change OVERDUE since 2025-03-31 → /machines'],
    },
  ],
  [
    'medicines: meat, milk and the next dose',
    {
      treatments: [
        { animalId: 'a', animalTag: 'UK1', withdrawalEnd: '2025-03-05' },
        { animalId: 'b', animalTag: 'UK2', withdrawalMilkEnd: '2025-03-02', redoseOn: '2025-03-01' },
      ],
    },
    {
      '2025-02-28': [
        'red syringe: UK2 — milk out of the tank until 02/03/2025. → /animal/b',
        'amber syringe: UK2 — Draxxin due again tomorrow. → /new/treatment?product=Draxxin&again=2025-03-01&stock=cattle',
        'amber syringe: UK1 — in withdrawal, clear on Thursday. Not for slaughter. → /animal/a',
      ],
      '2025-03-02': ['amber syringe: UK1 — in withdrawal, clear on Thursday. Not for slaughter. → /animal/a'],
      '2025-03-05': ['amber syringe: UK1 — in withdrawal, clear tomorrow. Not for slaughter. → /animal/a'],
      '2025-03-06': [],
    },
  ],
  [
    'a vaccine without a withdrawal, on its day',
    { treatments: [{ animalId: 'a', animalTag: 'UK1', withdrawalMilkEnd: '2024-01-02' }] },
    { '2024-01-01': ['red syringe: UK1 — milk out of the tank until 02/01/2024. → /animal/a'] },
  ],
  [
    'medicines given to several, and to a flock',
    {
      treatments: [
        { animalId: 'a', animalTag: 'UK1', withdrawalEnd: '2025-03-05', withdrawalMilkEnd: '2025-03-04' },
        { animalId: 'a', animalTag: 'UK1', withdrawalEnd: '2025-03-05', product: 'Metacam' },
        { animalId: 'b', animalTag: 'UK2', withdrawalEnd: '2025-03-06', withdrawalMilkEnd: '2025-03-03' },
        { animalId: 'flock:Ewes', animalTag: '40 ewes', headCount: 40, withdrawalEnd: '2025-03-20' },
      ],
    },
    {
      '2025-03-01': [
        'red syringe: 2 cows — milk out of the tank, first clears 03/03/2025. → /herd?type=dairy&view=health&list=milk',
        'amber syringe: 2 cattle in withdrawal — not for slaughter → /livestock?focus=withdrawal',
        'amber syringe: 40 ewes — in withdrawal, clear on 21 Mar. Not for slaughter. → /herd?type=sheep&view=health&list=withdrawal',
      ],
      '2025-03-10': [
        'amber syringe: 40 ewes — in withdrawal, clear on 21 Mar. Not for slaughter. → /herd?type=sheep&view=health&list=withdrawal',
      ],
    },
  ],
  [
    'cattle that wait for a word of the farmer',
    {
      animals: [
        cow('UK1', { maleType: null }),
        cow('UK2', { sex: 'female', femaleType: 'heifer', groupName: 'Store cattle', dob: '2023-10-30' }),
      ],
    },
    {
      '2025-02-27': ['amber cow: UK1 — bull or steer? Bulls for meat must be away by 16 months. → /animal/1'],
      '2025-03-02': [
        'amber cow: UK1 — bull or steer? Bulls for meat must be away by 16 months. → /animal/1',
        'amber cow: UK2 — old enough to finish. Keeping to breed, or finishing? → /animal/2',
      ],
    },
  ],
  [
    'moves of the last week, and a check of the herd that is due',
    {
      events: ['UK1 hit 12 months — moved into Store cattle', 'UK2 hit 1 month — moved into Youngstock'].map(
        (details, i) => ({
          details,
          happenedAt: '2025-03-01',
          createdAt: `2025-03-0${i + 1}`,
          animalId: i ? null : 'a',
        }),
      ),
      meta: [{ key: 'lastHerdCheck', value: '2025-02-01' }],
    },
    {
      '2025-03-08': [
        'green cow: UK2 hit 1 month — moved into Youngstock → nowhere',
        'green cow: UK1 hit 12 months — moved into Store cattle → /animal/a',
        "green ledger: 35 days since you checked against BCMS. Download a fresh herd file and I'll tell you if anything's out of step. → /import-herd",
      ],
      '2025-03-09': [
        "green ledger: 36 days since you checked against BCMS. Download a fresh herd file and I'll tell you if anything's out of step. → /import-herd",
      ],
    },
  ],
];

test.each(CASES)('%s', async (_name, farm, days) => {
  await keep(farm);
  const found: typeof days = {};
  for (const day of Object.keys(days)) found[day] = await rowsAt(day);
  expect(found).toEqual(days);
});

test('what only some farms are told of', async () => {
  const boughtIn = cow('UK1', { dob: '2025-01-01', arrivedOn: '2025-03-01', groupName: 'Calf', cameAssured: null });
  await keep({ animals: [boughtIn], reports: [{ kind: 'movement_off', dueDate: '2025-03-10' }] });
  await setFilingManagedByUs(true); // we tell BCMS
  expect(await rowsAt('2025-03-09')).toEqual([]);
  await setFarmAssured(true);
  await setMoveRule('wean', 'ask');
  expect(await rowsAt('2025-03-09')).toEqual([
    'green cow: 1 bought in — from farm-assured farms? Then no countdown. → /livestock?focus=assured',
    'green cow: UK1 — old enough to wean. Move it once weaned → /animal/1',
  ]);
});

test('of many machines the two that are due longest', async () => {
  const jobs = ['2025-03-20', '2025-01-05', '2025-02-10'].map((nextDue, i) => ({
    ...job,
    machine: `Loader ${i}`,
    doneOn: `2024-0${i + 1}-01`,
    nextDue,
  }));
  await keep({ machine_jobs: jobs });
  expect(await rowsAt('2025-03-17')).toEqual([
    'red tractor: Loader 1 — oil change OVERDUE since 2025-01-05 → /machines',
    'red tractor: Loader 2 — oil change OVERDUE since 2025-02-10 → /machines',
  ]);
});

test('each region’s own register, and no passports where there are none', () => {
  const calf = { tag: 'UK1', animalId: '1', daysLeft: -3, dueDate: '2025-03-01' } as Due['passports'][number];
  const words = (region: string, passports: Due['passports']) =>
    attentionRows({ ...UNREAD, passports }, '2025-03-04', packFor(region)).map(({ lead, text = '' }) => lead + text);
  expect(words('GB-SCT', [calf, calf])).toEqual(['2 calf births not told to ScotEID, passports late']);
  expect(words('GB-NIR', [calf, calf])).toEqual(['2 calf births not told to NIFAIS, overdue']);
  expect(words('GB-NIR', [calf])).toEqual(['UK1 — birth registration 3 days overdue']);
});

test('what the service host knows', () => {
  const due = {
    ...UNREAD,
    mismatch: { toAdd: 2, gone: 1 },
    reconnect: { provider: 'imap', account: 'jo@BTinternet.com', status: 'reconnect' },
    forwardingWaits: true,
  };
  expect(attentionRows(due, '2025-03-01').map(({ level, lead, text }) => `${level}: ${lead}${text}`)).toEqual([
    "red: BCMS and your herd don't match · 2 to add · 1 gone off",
    "amber: BT needs connecting again — until then, bills in your email aren't being picked up.",
    'amber: Gmail is waiting for you — confirm forwarding so your bills come in by themselves.',
  ]);
  expect(attentionRows({ ...UNREAD, mismatch: { toAdd: 0, gone: 3 } }, '2025-03-01')[0]?.text).toBe(' · 3 gone off');
});

test('only Home moves cattle up, and tells of it at once', async () => {
  await keep({ animals: [cow('UK1', { dob: '2024-03-31', groupName: 'Youngstock' })] });
  expect(await rowsAt('2025-03-31')).toEqual([]);
  const moved = ['green cow: UK1 hit 12 months — moved into Store cattle → /animal/1'];
  expect(await rowsAt('2025-03-31', false)).toEqual(moved);
  expect(await rowsAt('2025-03-31', false)).toEqual(moved);
});

test.each(['machine_jobs', 'bills', 'animals', 'meta'])(
  'while %s can’t be read, nobody is told that all is well',
  async (table) => {
    let held: Attention = UNREAD;
    const load = () => readDue((news) => void (held = { ...held, ...news }));
    vi.setSystemTime('2025-03-30T12:00Z');
    await keep({ animals: [calf('UK1', '2025-03-01')] });
    await load();
    expect(held).toMatchObject({ incomplete: false, passports: [{ tag: 'UK1' }] });

    await write((db) => db.run(`ALTER TABLE ${table} RENAME TO lost`));
    await load();
    expect(held).toMatchObject({ loaded: true, incomplete: true, passports: [{ tag: 'UK1' }] });
    await write((db) => db.run(`ALTER TABLE lost RENAME TO ${table}`));
    await load();
    expect(held.incomplete).toBe(false);
  },
);
