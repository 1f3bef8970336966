import { beforeEach, expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import * as face from '@/lib/device/notify.node';
import { morningNudge } from '@/lib/land/look/look';
import { write } from '@/lib/store/db';
import { addMachineJob } from '@/lib/store/health/machines';
import { recordTreatment, type TreatmentEntry } from '@/lib/store/health/treatments';
import { setAnimalGroup, type AnimalRecord } from '@/lib/store/herd/animals';
import { setMoveRule } from '@/lib/store/herd/groupRules';
import { openReport } from '@/lib/store/herd/reports';
import { removeMeta, setMeta } from '@/lib/store/meta';
import { addBill } from '@/lib/store/money/bills';
import { setBillPaid } from '@/lib/store/money/payments';
import { addShift } from '@/lib/store/staff/shifts';
import { setPayday } from '@/lib/store/staff/workers';
import { announceGroupMoves, reminderStatus, rescheduleDeadlineNotifications, sendTestReminder } from './reminders';
import { addSnooze } from './snoozes';

process.env.TZ = 'Europe/London';
const { phone, shown, waiting } = face;

freshFarm();
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  waiting.length = shown.length = 0;
  phone.allowed = true;
  return () => vi.useRealTimers();
});

const cattle = (given: Partial<AnimalRecord> & { id: string }) =>
  keepAnimals({
    tag: given.id.toUpperCase(),
    sex: 'male',
    maleType: 'steer',
    passportAppliedAt: '2020-01-01',
    groupName: 'Finishers',
    ...given,
  });
const bull = { maleType: 'bull', breed: 'LIM' } as const;
const heifer = { sex: 'female', maleType: null, femaleType: 'heifer', groupName: 'Store cattle' } as const;
const calf = { groupName: 'Calf', passportAppliedAt: null } as const;
const owes = (animalTag: string, kind: 'death' | 'movement_off', happenedAt: string) =>
  write((db) => openReport(db, { animalId: animalTag, animalTag, kind, happenedAt }));
const treated = (animals: string[], product: string, days: number, more: Partial<TreatmentEntry> = {}) =>
  recordTreatment({
    animals: animals.map((id) => ({ id, tag: id.toUpperCase() })),
    product,
    batch: 'B1',
    treatedAt: '2026-03-20',
    withdrawalDays: days,
    ...more,
  });

/** What the phone would show: when (in UTC, so that summer time is seen), the words, the buttons and where it leads. */
const reminders = async () => {
  await rescheduleDeadlineNotifications();
  return waiting.map(({ at, title, body, category, data }) => {
    const { screen, about: _, ...more } = data ?? {};
    const rest = Object.keys(more).length ? [JSON.stringify(more)] : [];
    return [at.toISOString().slice(0, 16), title, body, category, screen, ...rest].join(' | ');
  });
};

const FARMS: Record<string, { now: string; farm: () => Promise<unknown>; reminds: string[] }> = {
  'a passport, its last day after the clocks go forward': {
    now: '2026-03-20T12:00Z',
    farm: () => cattle({ ...calf, id: 'c', dob: '2026-03-05' }),
    reminds: [
      '2026-03-27T09:00 | Passport deadline | C — the 27-day window closes 2026-04-01. Get the application away. | deadline | /animal/c',
      "2026-03-31T08:00 | Passport due tomorrow | C — last day is 2026-04-01. Miss it and it's DNA testing. | deadline | /animal/c",
      '2026-04-30T08:00 | Moved into Youngstock | C has reached the age — moved into Youngstock. Time to wean off milk. | open | /livestock?focus=moved',
    ],
  },
  'an untagged calf in Northern Ireland, where births are registered, a minute after nine on the day before': {
    now: '2026-03-27T09:01Z',
    farm: async () => {
      await setMeta('region', 'GB-NIR');
      await cattle({ ...calf, id: 'late', dob: '2026-03-01', groupName: 'Breeding' });
      await cattle({ ...calf, id: 'c', tag: '', damTag: 'UK7', dob: '2026-03-10', groupName: 'Breeding' });
    },
    reminds: [
      '2026-04-01T08:00 | Birth to register | Untagged calf — dam UK7 — register the birth with NIFAIS by 2026-04-06. | deadline | /animal/c',
      '2026-04-05T08:00 | Birth registration due tomorrow | Untagged calf — dam UK7 — last day to register the birth with NIFAIS is 2026-04-06. | deadline | /animal/c',
    ],
  },
  'reports owed, over the change to winter time': {
    now: '2026-10-23T09:00Z',
    farm: async () => {
      await owes('A', 'movement_off', '2026-10-22');
      await owes('B', 'death', '2026-10-18');
      await owes('C', 'death', '2026-10-19');
    },
    reminds: [
      '2026-10-24T08:00 | Tell BCMS tomorrow | 2 movements or deaths must reach BCMS by 2026-10-25. | deadline | /to-file',
      '2026-10-25T09:00 | Tell BCMS tomorrow | C — the deadline to report this is 2026-10-26. | deadline | /to-file',
      '2026-10-25T09:00 | BCMS deadline today | 2 to report to BCMS today. 0345 011 1212 takes 50 in one call. | today | /to-file',
      '2026-10-26T09:00 | BCMS deadline today | C must be reported to BCMS today. | today | /to-file',
    ],
  },
  'ages whose day the month lacks, in a leap year': {
    now: '2028-01-05T12:00Z',
    farm: async () => {
      await cattle({ ...bull, id: 'b', dob: '2026-10-31' });
      await cattle({ id: 's', dob: '2025-08-30' });
      await cattle({ id: 't', dob: '2025-08-30' });
      await cattle({ id: 'u', dob: '2025-08-29' });
    },
    reminds: [
      '2028-02-15T09:00 | 30 months coming up | U hits 30 months on 2028-02-29. Book the abattoir before the spec penalty. | deadline | /animal/u',
      '2028-02-16T09:00 | 30 months coming up | 2 cattle hit 30 months on 2028-03-01. Book the abattoir before the spec penalty. | deadline | /livestock?focus=thirty',
      '2028-02-17T09:00 | Bull hits 16 months | B (LIM) is 16 months on 2028-03-02 — he needs to be away by then for young bull. | deadline | /animal/b',
      '2028-02-28T09:00 | Bull — last few days | B is 16 months on 2028-03-02. Out of spec after that. | deadline | /animal/b',
    ],
  },
  'medicines: an animal is clear when the last of them is': {
    now: '2026-03-20T12:00Z',
    farm: async () => {
      await treated(['a'], 'Long', 12);
      await treated(['a'], 'Short', 3);
      await treated(['b', 'c'], 'Worm', 0, { redoseOn: '2026-04-10' });
      const flockDose = { group: 'Ewes', count: 40 };
      const dip = { animals: [], product: 'Dip', batch: '', treatedAt: '2026-03-20' };
      await recordTreatment({ ...dip, flockDose, withdrawalDays: 9 });
      await recordTreatment({ ...dip, flockDose: { ...flockDose, count: 30 }, withdrawalDays: 9 });
      await recordTreatment({ ...dip, flockDose, withdrawalDays: 5 });
      await treated(['ewe'], 'Spray', 4, { species: 'sheep' }); // she may be one of the 110
      await cattle({ id: 'sold', status: 'moved_off' });
      await treated(['sold'], 'Long', 12, { redoseOn: '2026-04-10' });
    },
    reminds: [
      '2026-03-25T09:00 | Withdrawal clears | Spray is over for EWE, but another withdrawal may run until 2026-03-29. | open | /herd?type=sheep&view=health&list=withdrawal',
      '2026-03-26T09:00 | Withdrawal clears | Dip is over for 40 ewes, but another withdrawal may run until 2026-03-29. | open | /herd?type=sheep&view=health&list=withdrawal',
      '2026-03-30T08:00 | Withdrawal clears | 70 animals (Dip) are clear from 2026-03-30. | open | /herd?type=sheep&view=health&list=withdrawal',
      '2026-04-02T08:00 | Withdrawal clears | A (Long) is clear from 2026-04-02. | open | /animal/a',
      '2026-04-07T08:00 | Due again soon | 2 animals — Worm wears off 2026-04-10. Time to do them again. | deadline | /new/treatment?product=Worm&again=2026-04-10&stock=cattle',
    ],
  },
  'cattle wormed together, and milk that is withheld longer than meat, or alone': {
    now: '2026-03-20T07:30Z',
    farm: async () => {
      await treated(['a', 'b', 'c', 'd'], 'Worm', 8);
      await treated(['e'], 'worm ', 8);
      await treated(['ewe', 'tup'], 'Worm', 8, { species: 'sheep' });
      await treated(['d'], 'Tube', 0, { withdrawalMilkDays: 5 });
      await treated(['e', 'f'], 'Dry', 8, { withdrawalMilkDays: 42 });
      await treated(['g'], 'Even', 8, { withdrawalMilkDays: 9 });
      await treated(['h'], 'Tube', 0, { withdrawalMilkDays: 5 });
    },
    reminds: [
      '2026-03-29T08:00 | Withdrawal clears | 4 animals (Worm) are clear from 2026-03-29. | open | /livestock?focus=cleared',
      '2026-03-29T08:00 | Withdrawal clears | 2 animals (Worm) are clear from 2026-03-29. | open | /livestock?focus=cleared',
      '2026-03-29T08:00 | Withdrawal clears | E (Dry) is clear for slaughter from 2026-03-29; milk out of the tank until 2026-05-01. | open | /animal/e',
      '2026-03-29T08:00 | Withdrawal clears | F (Dry) is clear for slaughter from 2026-03-29; milk out of the tank until 2026-05-01. | open | /animal/f',
      '2026-03-29T08:00 | Withdrawal clears | G (Even) is clear from 2026-03-29. | open | /animal/g',
    ],
  },
  'a withdrawal that ended yesterday, for a farmer who opens the app before nine': {
    now: '2026-03-29T07:59Z',
    farm: async () => {
      await treated(['a'], 'Worm', 8);
      await treated(['b'], 'Worm', 7);
    },
    reminds: ['2026-03-29T08:00 | Withdrawal clears | A (Worm) is clear from 2026-03-29. | open | /animal/a'],
  },
  'steps up the groups, by themselves and by the farmer': {
    now: '2026-03-20T12:00Z',
    farm: async () => {
      await setMoveRule('wean', 'ask');
      await setMoveRule('steer', 'ask');
      await cattle({ ...heifer, id: 'h', dob: '2024-12-01' });
      await cattle({ ...heifer, id: 'i', dob: '2024-12-02' });
      await cattle({ ...heifer, id: 'j', dob: '2024-12-02' });
      await cattle({ id: 's', breed: 'AA', dob: '2024-10-01', groupName: 'Store cattle' });
      await cattle({ id: 'c', dob: '2026-02-05', groupName: 'Calf' });
      await cattle({ id: 'y', dob: '2025-04-02', groupName: 'Youngstock' });
      await cattle({ id: 'z', dob: '2025-04-02', groupName: 'Youngstock' });
    },
    reminds: [
      `2026-04-01T08:00 | Breeding or finishing? | H is old enough to finish. Keeping her to breed, or finishing her? | heifer | /animal/h | {"animalIds":["h"]}`,
      `2026-04-01T08:00 | Ready to finish? | S (AA) is old enough to finish. Move it when you're ready. | move | /animal/s | {"animalIds":["s"],"to":"Finishers"}`,
      '2026-04-02T08:00 | Breeding or finishing? | 2 heifers are old enough to finish. Keeping them to breed, or finishing them? | deadline | /livestock?focus=decide',
      `2026-04-02T08:00 | Ready to wean? | C is old enough to wean. Move it when you're ready. | move | /animal/c | {"animalIds":["c"],"to":"Youngstock"}`,
      '2026-04-02T08:00 | Moved into Store cattle | 2 cattle have reached the age — moved into Store cattle. | open | /livestock?focus=moved',
    ],
  },
  'a calf to wean today, for a farmer who opens the app before nine': {
    now: '2026-04-01T07:59Z',
    farm: async () => {
      await setMoveRule('wean', 'ask');
      await cattle({ id: 'c', dob: '2026-02-04', groupName: 'Calf' });
    },
    reminds: [
      `2026-04-01T08:00 | Ready to wean? | C is old enough to wean. Move it when you're ready. | move | /animal/c | {"animalIds":["c"],"to":"Youngstock"}`,
    ],
  },
  'bills, services, wages, and a herd check for a farmer who is up before nine': {
    now: '2026-03-29T07:30Z',
    farm: async () => {
      await setMeta('lastHerdCheck', '2026-02-28');
      await addBill({ payee: 'Feeds Ltd', amount: 1234.5, dueDate: '2026-04-05' });
      await addBill({ payee: 'Vet', dueDate: '2026-04-04' });
      await addBill({ payee: 'Late', dueDate: '2026-03-31' });
      await addMachineJob({ machine: 'Tractor', job: 'Oil Change', doneOn: '2025-10-01', nextDue: '2026-04-09' });
      await setPayday(31);
      await addShift({ worker: 'Jo', workedOn: '2026-03-02', hours: 7.25, rate: 12.02 });
      await addShift({ worker: 'Jo', workedOn: '2026-03-03', hours: 5 });
      await addShift({ worker: 'Jo', workedOn: '2026-02-28', hours: 5, rate: 12 });
    },
    reminds: [
      "2026-03-29T08:00 | Check against BCMS | It's been 29 days. Download a fresh herd file from CTS Online and Tavrel will tell you if anything's out of step. | deadline | /import-herd?bcms=1",
      '2026-03-30T08:00 | Wages tomorrow | £87.15 in hours logged this month. | open | /timesheets',
      '2026-04-01T08:00 | Bill due | Vet due 2026-04-04. | bill | /ledger?kind=bills&bill=ID&show=due | {"billId":"ID"}',
      '2026-04-02T08:00 | Bill due | Feeds Ltd — £1234.50 due 2026-04-05. | bill | /ledger?kind=bills&bill=ID&show=due | {"billId":"ID"}',
      '2026-04-02T08:00 | Service due | Tractor — oil change due 2026-04-09. | service | /machines | {"jobId":"ID"}',
    ],
  },
  'a herd check in Scotland': {
    now: '2026-03-29T07:30Z',
    farm: async () => {
      await setMeta('region', 'GB-SCT');
      await setMeta('lastHerdCheck', '2026-02-28');
    },
    reminds: [
      "2026-03-29T08:00 | Check against ScotEID | It's been 29 days. Download a fresh herd file from ScotEID and Tavrel will tell you if anything's out of step. | deadline | /import-herd?bcms=1",
    ],
  },
  'pay day on the first, in the last month of the year': {
    now: '2026-12-05T12:00Z',
    farm: () => setPayday(1),
    reminds: ['2026-12-31T09:00 | Wages tomorrow | Pay day is tomorrow. | open | /timesheets'],
  },
  'pay day on the first, once that reminder has come': {
    now: '2026-12-31T09:00Z',
    farm: () => setPayday(1),
    reminds: [],
  },
  'pay day on the 31st of a leap February': {
    now: '2028-02-05T12:00Z',
    farm: () => setPayday(31),
    reminds: ['2028-02-28T09:00 | Wages tomorrow | Pay day is tomorrow. | open | /timesheets'],
  },
};

test.each(Object.entries(FARMS))('%s', async (_name, { now, farm, reminds }) => {
  vi.setSystemTime(now);
  await farm();
  const made = await reminders();
  expect(made.map((line) => line.replace(/[a-z0-9]{16}/g, 'ID'))).toEqual(reminds);
});

test('what was put off comes again until it has been dealt with', async () => {
  vi.setSystemTime('2026-03-20T12:00Z');
  const billId = await addBill({ payee: 'Vet', dueDate: '2026-03-21' });
  await cattle({ id: 's', groupName: 'Store cattle' });
  await cattle({ id: 'gone', groupName: 'Store cattle', status: 'moved_off' });
  const at = '2026-03-21T09:00:00.000Z';
  const putOff = (title: string, data: Record<string, unknown>, body = '') => addSnooze({ title, body, data, at });
  await putOff('bill', { billId });
  await putOff('steer', { animalIds: ['s'], to: 'Finishers' });
  await putOff('left', { animalIds: ['gone'] });
  await putOff('service', { jobId: 'sold' });
  await putOff('pushed', { screen: '/animal/1' });
  await putOff('pushed', { screen: '/animal/2' });
  const titles = async () => (await reminders()).map((line) => line.split(' | ')[1]);
  expect(await titles()).toEqual(['bill', 'steer', 'pushed']);

  await setBillPaid(billId, true);
  await setAnimalGroup('s', 'Breeding');
  expect(await titles()).toEqual(['pushed']);
  vi.setSystemTime(at);
  expect(await titles()).toEqual([]);
});

test('where a phone can’t keep them all, a morning’s animals share one, and deadlines go before good news', async () => {
  vi.setSystemTime('2026-03-20T12:00Z');
  const herd = Array.from({ length: 30 }, (_, n) => `${n}`);
  await treated(herd, 'Worm', 2);
  await treated(['tup'], 'Worm', 3);
  await keepAnimals(...herd.map((id) => ({ id, dob: '2026-03-05', groupName: 'Breeding' })));
  const bills = async (count: number) => {
    for (let n = 0; n < count; n++) await addBill({ payee: 'Vet', dueDate: '2026-04-09' });
  };
  await bills(10);
  const shared = [
    '2026-03-23T09:00 | Withdrawal clears | 30 animals (Worm) are clear from 2026-03-23. | open | /livestock?focus=cleared',
    '2026-03-24T09:00 | Withdrawal clears | TUP (Worm) is clear from 2026-03-24. | open | /animal/tup',
    '2026-03-27T09:00 | Passport deadline | 30 calves — the 27-day window closes 2026-04-01. Get the applications away. | deadline | /livestock?focus=passports',
    "2026-03-31T08:00 | Passport due tomorrow | 30 calves — last day is 2026-04-01. Miss it and it's DNA testing. | deadline | /livestock?focus=passports",
  ];
  expect((await reminders()).slice(0, 5)).toEqual([...shared, expect.stringContaining('Bill due')]);
  await bills(47);
  expect((await reminders()).slice(0, 4)).toEqual([shared[0], ...shared.slice(2), expect.stringContaining('Bill due')]);
  expect(waiting).toHaveLength(60);
});

test('a rebuild keeps the sixty earliest, and takes away all else but a test and the look at the farm', async () => {
  vi.setSystemTime('2026-03-20T12:00Z');
  for (let n = 0; n < 65; n++) await addBill({ payee: `${n}`, dueDate: n < 5 ? '2026-04-10' : '2026-04-09' });
  await face.schedule({ title: 'Of an older version', body: '' }, new Date('2026-03-21T06:30Z'));
  await morningNudge();
  expect(await sendTestReminder()).toBe(true);
  await Promise.all([rescheduleDeadlineNotifications(), rescheduleDeadlineNotifications()]);
  expect(waiting.map(({ title, at }) => [title, at.toISOString()])).toEqual([
    ["Tovo's look at the farm", '2026-03-21T06:30:00.000Z'],
    ['Reminders are on', '2026-03-20T12:00:05.000Z'],
    ...Array(60).fill(['Bill due', '2026-04-06T08:00:00.000Z']),
  ]);
  expect(await reminderStatus()).toEqual({ granted: true, count: 62 });
});

test('on a staff phone the worker’s own farm goes on reminding, and one that was only looked at doesn’t', async () => {
  vi.setSystemTime('2026-03-20T12:00Z');
  await addBill({ payee: 'Vet', dueDate: '2026-04-04' });
  await morningNudge();
  await setMeta('role', 'worker');
  expect(await reminders()).toHaveLength(2);
  await cattle({ id: 'test-1' });
  expect(await reminders()).toEqual([]);
  await removeMeta('role');
  expect(await reminders()).toEqual([expect.stringContaining('Vet due')]);
});

test('a notice that the phone refuses doesn’t stop the rest', async () => {
  vi.setSystemTime('2026-03-20T12:00Z');
  for (const payee of ['Vet', 'Feeds']) await addBill({ payee, dueDate: '2026-04-04' });
  phone.refuses = 'Vet due 2026-04-04.';
  expect(await reminders()).toEqual([expect.stringContaining('Feeds due')]);
  phone.refuses = '';
});

test('a rebuild that the phone cuts off leaves the reminders that still hold', async () => {
  vi.setSystemTime('2026-03-20T12:00Z');
  await addBill({ payee: 'Vet', dueDate: '2026-04-04' });
  const before = await reminders();
  phone.refuses = 'Vet due 2026-04-04.';
  expect([before.length, await reminders()]).toEqual([1, before]);
  phone.refuses = '';
});

test('records that can’t be read leave the old reminders standing', async () => {
  vi.setSystemTime('2026-03-20T12:00Z');
  await addBill({ payee: 'Vet', dueDate: '2026-04-04' });
  const before = await reminders();
  await write((db) => db.run('ALTER TABLE treatments RENAME TO lost'));
  expect([before.length, await reminders()]).toEqual([1, before]);
});

test('a phone that lets no notices through is asked once a launch and left as it was', async () => {
  vi.setSystemTime('2026-03-20T12:00Z');
  await addBill({ payee: 'Vet', dueDate: '2026-04-04' });
  Object.assign(phone, { allowed: false, answer: false, asked: 0 });
  expect([await reminders(), await reminders(), phone.asked]).toEqual([[], [], 1]);
  await announceGroupMoves([{ animalId: 'a', tag: 'A', breed: null, from: 'Calf', to: 'Youngstock', months: 2 }]);
  expect([await sendTestReminder(), await reminderStatus(), shown, waiting]).toEqual([
    false,
    { granted: false, count: 0 },
    [],
    [],
  ]);
});

test('cattle that have moved up by themselves are announced, a notice for each group', async () => {
  const move = { animalId: 'a', breed: 'AA', from: 'Calf', months: 2 };
  await announceGroupMoves([
    { ...move, tag: '', to: 'Youngstock' },
    { ...move, tag: 'A', to: 'Store cattle' },
    { ...move, tag: 'B', to: 'Store cattle' },
  ]);
  expect(shown.map(({ title, body, category, data }) => [title, body, category, data?.screen])).toEqual([
    [
      'Moved into Youngstock',
      'Untagged calf (AA) has reached the age and is now in Youngstock. Time to wean them off milk. Move them on the farm to match.',
      'open',
      '/livestock?focus=moved',
    ],
    [
      'Moved into Store cattle',
      '2 cattle have reached the age and are now in Store cattle. Move them on the farm to match.',
      'open',
      '/livestock?focus=moved',
    ],
  ]);
});
