import { beforeEach, expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import { onPhone } from '@/dev/onPhone';
import { focusIds } from '@/lib/herd/register/focusLists';
import { createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import { mailStatus } from '@/lib/link/papers/forwarding';
import { syncNow } from '@/lib/link/sync/sync';
import { select } from '@/lib/store/db';
import { setAnimalGroup } from '@/lib/store/herd/animals';
import { setMeta } from '@/lib/store/meta';
import { beginVisit } from './attention';

// Cattle that phones move up a group by themselves, where a farm has several.

freshFarm();
const host = freshHost();
const itIs = (moment: string) => vi.setSystemTime(moment.includes('T') ? moment : `${moment}T12:00Z`);
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  itIs('2027-07-01');
  return () => vi.useRealTimers();
});

const visitHome = () => beginVisit(() => {});
const groups = async () => {
  const found = await select<{ groupName: string }>(undefined, 'SELECT groupName FROM animals ORDER BY id');
  return found.map(({ groupName }) => groupName);
};

test('what a farmer decided holds against the move that another phone makes by itself', async () => {
  await keepAnimals(
    { sex: 'female', femaleType: 'heifer', dob: '2026-07-08', groupName: 'Youngstock' },
    { sex: 'male', maleType: 'bull', dob: '2026-03-08', groupName: 'Store cattle' },
  );
  const farm = await createFarmBackup('Hill Farm');
  await onPhone('partner', () => joinFarm(farm));
  for (const id of ['0', '1']) await setAnimalGroup(id, 'Breeding');
  await syncNow();
  itIs('2027-07-08');
  await onPhone('partner', async () => {
    const run = syncNow(); // as a launch does
    await visitHome();
    await run;
    await syncNow();
    expect(await groups()).toEqual(['Breeding', 'Breeding']);
  });
  await syncNow();
  expect(await groups()).toEqual(['Breeding', 'Breeding']);
});

test.each([undefined, 'lost'] as const)(
  'a move waits for a slow run, and is made however that ends (%s)',
  async (fault) => {
    await keepAnimals({ dob: '2027-05-06', groupName: 'Calf' });
    await createFarmBackup('Hill Farm');
    const held = holdAnswer(host, 'push');
    const run = syncNow();
    await held.asked;
    const visit = visitHome();
    for (let i = 0; i < 3; i++) await mailStatus(); // the visit has had its own answer by then
    expect(await groups()).toEqual(['Calf']);
    expect(await focusIds('moved')).toEqual(new Set(['0'])); // where its notice leads
    host.fault = (_, action) => (action === 'pull' ? fault : undefined);
    held.answer();
    await run.catch(() => {});
    await visit;
    expect(await groups()).toEqual(['Youngstock']);
  },
);

test('none moves as long as the farm’s first records come in', async () => {
  await keepAnimals({ dob: '2027-05-06', groupName: 'Calf' });
  await setMeta('arrival', 'coming');
  await visitHome();
  expect([await groups(), await focusIds('moved')]).toEqual([['Calf'], new Set()]);
});

const MOVED = `SELECT happenedAt FROM events WHERE type = 'group_move'`;
const HERD = [
  { dob: '2027-06-20', groupName: 'Calf' },
  { dob: '2027-01-01', groupName: 'Youngstock' },
  { dob: '2025-01-01', groupName: 'Breeding' },
  { sex: 'male', maleType: 'steer', dob: '2026-06-01', groupName: 'Store cattle' },
] as const;
const AS_THEY_ARE = ['Calf', 'Youngstock', 'Breeding', 'Store cattle'];

test('a phone moves none while its day isn’t the service host’s, whichever of the two hears first', async () => {
  await keepAnimals(...HERD);
  await createFarmBackup('Hill Farm');
  itIs('2028-07-01');
  host.clock.daysAhead = -366;
  await visitHome(); // the last answer is of the right day, a year ago by this clock
  expect(await groups()).toEqual(AS_THEY_ARE);
  await syncNow();
  await visitHome();
  expect(await groups()).toEqual(AS_THEY_ARE);
  expect(await select(undefined, MOVED)).toEqual([]);
});

test('on a farm with a code none moves before the service host has said what day it is', async () => {
  await keepAnimals(...HERD);
  await createFarmBackup('Hill Farm');
  itIs('2028-07-01');
  host.fault = () => 'lost';
  await visitHome();
  expect(await groups()).toEqual(AS_THEY_ARE);
  itIs('2027-09-01');
  host.fault = () => undefined;
  await syncNow();
  await visitHome();
  expect(await groups()).toEqual(['Youngstock', 'Youngstock', 'Breeding', 'Store cattle']);
});
