import { afterEach, expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { otherFarm } from '@/dev/otherFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { call, deviceKey, getFarmCode } from '@/lib/link/call';
import { createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { addShift, listShifts } from '@/lib/store/staff/shifts';
import {
  bookHours,
  isWorkerPhone,
  joinAsWorker,
  leaveWorker,
  myShifts,
  unbookHours,
  workerFarm,
  workerName,
} from './worker';

freshFarm();
const host = freshHost();
afterEach(() => void vi.useRealTimers());

const staffKeys = async () => [await isWorkerPhone(), await workerName(), await workerFarm()];

test('a phone works for another farm, and its own goes on as before', async () => {
  const farm = otherFarm(host);
  const own = await createFarmBackup('Hill Farm');
  await expect(joinAsWorker('NOSUCHCODE', 'Jo')).rejects.toThrow('does not match');
  expect(await staffKeys()).toEqual([false, '', '']);

  expect(await joinAsWorker(` ${farm.workerCode.toLowerCase()} `, ' Jo  Hill ')).toEqual({ farm: 'Vale Farm' });
  expect(await staffKeys()).toEqual([true, 'Jo Hill', 'Vale Farm']);
  await bookHours('2026-12-31', 7.5, '  ');
  await addShift({ worker: 'Ann', workedOn: '2026-12-30', hours: 3 });
  await syncNow();
  expect([await getFarmCode(), (await listShifts()).map(({ worker }) => worker)]).toEqual([own, ['Ann']]);

  await leaveWorker();
  expect([await staffKeys(), await getFarmCode()]).toEqual([[false, '', ''], own]);
});

test('of the farm a worker’s phone gets its own hours, and nothing else', async () => {
  const farm = otherFarm(host);
  farm.put({ id: 'hers', worker: 'Ann', workedOn: '2026-12-30', hours: 8 });
  await joinAsWorker(farm.workerCode, 'Jo');
  await bookHours('2026-12-30', 4, 'Silage');
  const [mine] = await myShifts();
  expect(await myShifts()).toEqual([{ id: mine!.id, worked_on: '2026-12-30', hours: 4, note: 'Silage', approved: 0 }]);
  await expect(call({ action: 'pull', joinCode: farm.joinCode })).rejects.toThrow('not on that farm');
  await expect(joinFarm(farm.workerCode)).rejects.toThrow('Unknown farm code');
  await expect(unbookHours('hers')).rejects.toThrow('not your hours');

  await joinAsWorker(farm.workerCode, 'Sam'); // the phone was handed on
  expect(await myShifts()).toEqual([]);
  await expect(unbookHours(mine!.id)).rejects.toThrow('not your hours');
});

test('hours come with the worker’s last rate, wait for the farm, and can be taken back until it approves them', async () => {
  const farm = otherFarm(host);
  farm.put({ id: 'old', worker: 'Jo Hill', workedOn: '2026-11-02', hours: 8, rate: 12 });
  farm.put({ id: 'new', worker: 'Jo Hill', workedOn: '2026-12-02', hours: 8, rate: 12.75 });
  farm.put({ id: 'unpaid', worker: 'Jo Hill', workedOn: '2026-12-03', hours: 8 });
  await joinAsWorker(farm.workerCode, 'jo hill');
  await bookHours('2026-12-30', 4);
  await bookHours('2026-12-31', 5);
  const [later, earlier] = await myShifts();
  const booked = farm.shifts().find(({ id }) => id === later!.id);
  expect(booked).toMatchObject({ worker: 'Jo Hill', workedOn: '2026-12-31', hours: 5, rate: 12.75, approved: 0 });

  farm.put({ id: later!.id, approved: 1 });
  await expect(unbookHours(later!.id)).rejects.toThrow('approved');
  await unbookHours(earlier!.id);
  await unbookHours(earlier!.id); // the first answer was lost
  expect(await myShifts()).toMatchObject([{ id: later!.id, approved: 1 }]);
});

test('a day has happened once it has begun on the farm', async () => {
  await joinAsWorker(otherFarm(host).workerCode, 'Jo');
  vi.useFakeTimers({ now: new Date('2026-07-01T23:30:00Z'), toFake: ['Date'] }); // half past midnight on the farm
  await bookHours('2026-07-02', 1);
  await expect(bookHours('2026-07-03', 1)).rejects.toThrow("hasn't happened");
  vi.setSystemTime(new Date('2026-12-01T23:30:00Z'));
  await expect(bookHours('2026-12-02', 1)).rejects.toThrow("hasn't happened");
});

test('a phone that its farm no longer knows can leave, one without signal can’t', async () => {
  const farm = otherFarm(host);
  await joinAsWorker(farm.workerCode, 'Jo');
  host.fault = () => 'lost';
  await expect(leaveWorker()).rejects.toThrow();
  expect(await isWorkerPhone()).toBe(true);
  host.fault = () => undefined;
  farm.close();
  await expect(myShifts()).rejects.toThrow('Not a worker');
  await leaveWorker();
  expect(await staffKeys()).toEqual([false, '', '']);
});

test('joining and leaving are each one save', async () => {
  const { workerCode } = otherFarm(host);
  await deviceKey();
  await wholeOrNot(() => joinAsWorker(workerCode, 'Jo'));
  await wholeOrNot(leaveWorker);
});
