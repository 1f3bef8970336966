import { beforeEach, expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { setPack } from '@/lib/base/regions';
import { save, write } from '@/lib/store/db';
import { setMeta, setMetaText } from '@/lib/store/meta';
import { recordDeath, recordMovement, setTag, type AnimalRecord } from './animals';
import { bullDeadlines, currentStandstill, passportDeadlines, thirtyMonthDeadlines } from './deadlines';
import { addEvent } from './events';
import {
  birthFiling,
  fallenStock,
  herdCheckStatus,
  markHerdChecked,
  markManyReported,
  markPassportReturned,
  needsBseSampling,
  openReport,
  passportsToReturn,
  recordDisposal,
  reportsDue,
  setFilingManagedByUs,
} from './reports';

freshFarm();
const itIs = (day: string) => vi.setSystemTime(`${day}T12:00:00Z`);
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  return () => (vi.useRealTimers(), setPack('GB-ENG'));
});

const left = (deadlines: { tag: string; daysLeft: number }[]) => deadlines.map(({ tag, daysLeft }) => [tag, daysLeft]);

test('a passport is due 27 days after birth until it is applied for, and a day that is none stops nothing', async () => {
  itIs('2025-06-30');
  await keepAnimals(
    { dob: '2025-06-30' },
    { dob: '2025-05-31', tag: '', damTag: 'UK9' },
    { dob: '' },
    { dob: '2025-02-30' },
    { dob: '2025-06-30', passportAppliedAt: '2025-06-30' },
    { dob: '2025-06-30', status: 'dead' },
    { dob: '2025-06-30', species: 'sheep' },
    { dob: '2025-05-01', arrivedOn: '2025-06-01' },
  );
  expect(left(await passportDeadlines())).toEqual([
    ['Untagged calf — dam UK9', -3],
    ['UK0', 27],
  ]);
});

test('a bull born on 31 May is due on 1 October of the next year, and listed from 15 days before', async () => {
  const bull = { dob: '2024-05-31', sex: 'male', maleType: 'bull', breed: 'Holstein' } as const;
  await keepAnimals(
    bull,
    { ...bull, groupName: 'Breeding' },
    { ...bull, maleType: 'steer' },
    { ...bull, status: 'moved_off' },
    { ...bull, sex: null, groupName: 'Finishers' },
  );
  itIs('2025-09-15');
  expect(await bullDeadlines()).toEqual([]);
  expect(left(await bullDeadlines(120))).toHaveLength(2);
  itIs('2025-09-16');
  expect(await bullDeadlines()).toMatchObject([
    { tag: 'UK0', kind: 'bull_16', dueDate: '2025-10-01', daysLeft: 15, breed: 'Holstein', sex: 'male' },
    { tag: 'UK4' },
  ]);
});

test('beef cattle are due at thirty months, cows and dairy heifers never', async () => {
  itIs('2026-02-20');
  await keepAnimals(
    { dob: '2023-08-31', sex: 'female', breed: 'LIM' },
    { dob: '2023-08-01', sex: 'male', breed: 'Holstein' },
    { dob: '2023-08-01', sex: 'female', breed: 'Holstein' },
    { dob: '2023-08-01', sex: 'female', breed: 'LIM', femaleType: 'cow' },
    { dob: '2023-09-10', sex: 'male' },
  );
  expect(left(await thirtyMonthDeadlines())).toEqual([
    ['UK1', -19],
    ['UK0', 11],
  ]);
});

test.each([
  ['GB-ENG', '2025-03-01', { until: '2025-03-07', daysLeft: 6, cause: 'Moved on from Hawes' }],
  ['GB-ENG', '2025-03-06', { daysLeft: 1 }],
  ['GB-ENG', '2025-03-07', null],
  ['GB-SCT', '2025-03-07', { until: '2025-03-14', daysLeft: 7 }],
  ['GB-NIR', '2025-03-01', null],
  // One is booked to come on the 9th.
  ['GB-ENG', '2025-03-08', null],
  ['GB-ENG', '2025-03-09', { until: '2025-03-15', daysLeft: 6 }],
])('the standstill in %s on %s', async (region, day, standstill) => {
  const arrival = (happenedAt: string, details: string) =>
    save((db) => addEvent(db, { animalId: null, type: 'movement_on', happenedAt, details }));
  await arrival('2025-02-27', 'Moved on from Hexham');
  await arrival('2025-03-01', 'Moved on from Hawes');
  await arrival('2025-03-09', 'Moved on from Ludlow');
  await arrival('yesterday', 'Moved on from nowhere');
  setPack(region);
  itIs(day);
  const now = await currentStandstill();
  itIs('2025-12-24');
  expect(await currentStandstill(day)).toEqual(now);
  if (standstill) expect(now).toMatchObject(standstill);
  else expect(now).toBeNull();
});

test('reports are owed until they are marked, the paperwork of a death on its own', async () => {
  itIs('2025-03-05');
  await keepAnimals({ id: 'old', dob: '2020-03-01' });
  const report = (animalId: string, kind: 'death' | 'movement_on', happenedAt = '2025-03-01') =>
    save((db) => openReport(db, { animalId, animalTag: animalId, kind, happenedAt }));
  await report('old', 'death');
  await report('old', 'death'); // as another phone may have, before the two shared their records
  await report('sheep', 'death', '2025-02-28');
  await report('new', 'movement_on');
  expect((await reportsDue()).map(({ animalTag, daysLeft }) => [animalTag, daysLeft])).toEqual([
    ['new', -1],
    ['sheep', 2],
    ['old', 3],
  ]);
  const ids = (await reportsDue()).map(({ id }) => id);
  expect(await markManyReported([])).toBe(0);
  expect(await markManyReported([...ids, 'none'])).toBe(4);
  expect(await reportsDue()).toEqual([]);

  const [sheep, old] = await passportsToReturn();
  expect(old).toMatchObject({ animalTag: 'old', diedOn: '2025-03-01', dueDate: '2025-03-08', daysLeft: 3 });
  await markPassportReturned(sheep!.reportId);
  expect(await passportsToReturn()).toEqual([old]);
  await recordDisposal({ reportId: old!.reportId, collector: 'Knackerman' });
  expect(await fallenStock()).toMatchObject([
    { animalTag: 'old', collector: 'Knackerman', consignmentNo: null, needsBseSampling: true },
    { animalTag: 'sheep', collector: null, needsBseSampling: false },
  ]);
});

test('of a dead sheep and of a calf that died before its tag the register hears nothing, but the record stays', async () => {
  itIs('2025-03-05');
  await keepAnimals(
    { tag: 'UK349217100001' },
    { tag: 'UK010844200001', species: 'sheep' },
    { tag: '', damTag: 'UK349217100001' },
    { tag: '', damTag: 'UK349217100001' },
  );
  for (const animalId of ['0', '1', '2']) await recordDeath({ animalId, date: '2025-03-01' });
  await recordMovement({ animalId: '3', direction: 'off', place: 'Hawes', date: '2025-03-01' });
  // The register of this phone lacks it.
  await save((db) =>
    openReport(db, { animalId: 'x', animalTag: 'UK010844200002', kind: 'death', happenedAt: '2025-03-01' }),
  );
  const cow = { animalTag: 'UK349217100001' };
  expect(await reportsDue()).toMatchObject([{ animalTag: 'Untagged calf — dam UK349217100001' }, cow]);
  expect(await passportsToReturn()).toMatchObject([cow]);
  expect(await fallenStock()).toHaveLength(4);

  // They had their tags after all.
  await setTag('2', 'UK349217200002');
  await setTag('3', 'UK349217300003');
  expect((await reportsDue()).map(({ animalTag }) => animalTag)).toEqual([
    'UK349217300003',
    'UK349217100001',
    'UK349217200002',
  ]);
  expect(await passportsToReturn()).toHaveLength(2);
});

test('a movement is due by the days of the region that it was recorded in', async () => {
  itIs('2025-03-05');
  await keepAnimals({}, {});
  const move = (animalId: string, direction: 'on' | 'off') =>
    recordMovement({ animalId, direction, place: 'Hawes', date: '2025-03-01' });
  await move('0', 'off');
  setPack('GB-NIR');
  await move('1', 'off');
  await recordDeath({ animalId: '1', date: '2025-03-02' });
  expect((await reportsDue()).map(({ kind, dueDate, daysLeft }) => [kind, dueDate, daysLeft])).toEqual([
    ['movement_off', '2025-03-04', -1],
    ['movement_off', '2025-03-08', 3],
    ['death', '2025-03-09', 4],
  ]);
});

const CALF = { tag: 'UK349217300003', dob: '2025-03-01' };
test.each<[string, Partial<AnimalRecord>, diedOn: string, comesBack: boolean]>([
  ['a calf on its last day to be registered', CALF, '2025-03-28', false],
  ['one that died a day later', CALF, '2025-03-29', true],
  ['one with its passport applied for', { ...CALF, passportAppliedAt: '2025-03-02' }, '2025-03-04', true],
  ['one that was bought in', { ...CALF, arrivedOn: '2025-03-03' }, '2025-03-04', true],
  ['one of unknown age', { ...CALF, dob: null }, '2025-03-04', true],
  ['one without a tag', { ...CALF, tag: '' }, '2025-04-20', false],
  ['a lamb with its tag', { ...CALF, species: 'sheep' }, '2025-04-20', false],
])('the passport of a dead animal, %s, is to go back: %o', async (_, animal, date, comesBack) => {
  itIs(date);
  await keepAnimals(animal);
  await recordDeath({ animalId: '0', date });
  expect(await passportsToReturn()).toHaveLength(Number(comesBack));
  setPack('GB-NIR');
  expect(await passportsToReturn()).toEqual([]);
});

test('a birth that the farm’s agent has under way brings a passport, but none does where there is no agent', async () => {
  itIs('2025-03-04');
  await keepAnimals(CALF, CALF);
  await setMeta('ctsBirths', [
    { animalId: '0', inBatch: true, note: null },
    { animalId: '1', inBatch: false, note: 'BCMS asks for its breed' },
  ]);
  for (const animalId of ['0', '1']) await recordDeath({ animalId, date: '2025-03-04' });
  expect(await passportsToReturn()).toEqual([]);
  await setFilingManagedByUs(true);
  expect(await passportsToReturn()).toMatchObject([{ reportId: '0-death' }]);
  setPack('GB-SCT');
  expect(await passportsToReturn()).toEqual([]);
});

test('a report whose day cannot be read is due today, not lost', async () => {
  itIs('2025-03-05');
  await save((db) => openReport(db, { animalId: 'a', animalTag: 'UK1', kind: 'death', happenedAt: '2025-03-01' }));
  await write((db) => db.run(`UPDATE reports SET dueDate = '', reportedAt = '', happenedAt = ''`));
  expect(await reportsDue()).toMatchObject([{ animalTag: 'UK1', dueDate: '2025-03-05', daysLeft: 0 }]);
  expect(await passportsToReturn()).toMatchObject([{ daysLeft: 0 }]);
});

test.each([
  ['2020-03-10', '2024-03-09', false],
  ['2020-03-10', '2024-03-10', true],
  [null, '2024-03-10', false],
  ['', '2024-03-10', false],
])('born %s and dead %s needs BSE sampling: %s', (dob, diedOn, needed) =>
  expect(needsBseSampling(dob, diedOn)).toBe(needed),
);

test('a herd check is due 28 days after the last, never before a first, and never with an agent', async () => {
  expect(await herdCheckStatus()).toEqual({ lastChecked: null, daysSince: null, due: false });
  itIs('2025-03-01');
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  await markHerdChecked();
  expect(notice).not.toHaveBeenCalled();
  itIs('2025-03-28');
  expect(await herdCheckStatus()).toMatchObject({ daysSince: 27, due: false });
  itIs('2025-03-29');
  expect(await herdCheckStatus()).toEqual({ lastChecked: '2025-03-01', daysSince: 28, due: true });
  await setFilingManagedByUs(true);
  expect(await herdCheckStatus()).toEqual({ lastChecked: '2025-03-01', daysSince: null, due: false });
});

test('what is known of a birth being filed', async () => {
  const births = [null, { animalId: 'a', inBatch: false, note: 'No dam' }];
  for (const text of ['{', '{}', 'null']) {
    await setMetaText('ctsBirths', text);
    expect(await birthFiling('a')).toBeNull();
  }
  await setMeta('ctsBirths', births);
  expect(await birthFiling('a')).toEqual(births[1]);
});
