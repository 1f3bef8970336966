import { beforeEach, expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { otherFarm } from '@/dev/otherFarm';
import type { Fault } from '@/dev/host/server';
import { setOffline } from '@/lib/device/network.node';
import { findShifts, keptBooking, putDown } from './putDown';
import { joinAsWorker, myShifts } from './worker';

freshFarm();
const host = freshHost();
const eight = { workedOn: '2026-12-31', hours: 8, note: 'Silage' };
let farm: ReturnType<typeof otherFarm>;

beforeEach(async () => {
  farm = otherFarm(host);
  await joinAsWorker(farm.workerCode, 'Jo');
});

/** What befalls the requests, by their actions. */
const befalls = (faults: Record<string, Fault>) => void (host.fault = (_, action) => faults[action]);
const hours = () => farm.shifts().map((shift) => shift.hours);

test('without signal nothing was lost, also once the app was closed', async () => {
  befalls({ workerShifts: 'lost' });
  await expect(putDown(eight)).rejects.toThrow('nothing was lost');
  expect(await keptBooking()).toEqual(eight);
  befalls({});
  expect([await putDown(eight), hours(), await keptBooking()]).toEqual([undefined, [8], null]);
});

test('an answer that got lost is asked after at once', async () => {
  befalls({ workerAddShift: 'reply lost' });
  expect([await putDown(eight), hours(), await keptBooking()]).toEqual([undefined, [8], null]);
});

test.each([
  ['the same hours again', eight],
  ['others', { ...eight, hours: 9 }],
])('hours of which nobody knows whether they arrived are looked for before %s go', async (_, next) => {
  await putDown({ ...eight, workedOn: '2026-12-30' });
  await putDown(eight); // the same were booked before, and are no sign of these
  let asked = 0;
  host.fault = (path, action) =>
    action === 'workerAddShift' ? 'reply lost' : action === 'workerShifts' && asked++ ? 'lost' : undefined;
  await expect(putDown(eight)).rejects.toThrow('may be down already');
  await expect(putDown(next)).rejects.toThrow('may be down already');
  befalls({});
  expect([await putDown(next), hours()]).toEqual([expect.objectContaining(eight), [8, 8, 8]]);
  await putDown(next);
  expect(hours().sort()).toEqual([8, 8, 8, next.hours]);
});

test('hours that never arrived go once, and a look finds those that did', async () => {
  befalls({ workerAddShift: 'lost' });
  await expect(putDown(eight)).rejects.toThrow('may be down already');
  setOffline(true);
  await expect(putDown(eight)).rejects.toThrow('may be down already'); // of the first try nothing is known yet
  setOffline(false);
  expect((await findShifts()).arrived).toBeUndefined();
  befalls({});
  await putDown(eight);
  expect(hours()).toEqual([8]);

  let asked = 0;
  host.fault = (path, action) =>
    action === 'workerAddShift' ? 'reply lost' : action === 'workerShifts' && asked++ ? 'lost' : undefined;
  await expect(putDown({ ...eight, note: '' })).rejects.toThrow('may be down already');
  befalls({});
  expect((await findShifts()).arrived).toMatchObject({ hours: 8, note: '' });
  expect([(await myShifts()).length, await keptBooking()]).toEqual([2, null]);
});

test('a refusal is told in its own words', async () => {
  await expect(putDown({ ...eight, workedOn: '2999-01-01' })).rejects.toThrow("hasn't happened yet");
  farm.close();
  await expect(putDown(eight)).rejects.toThrow('no longer on the farm');
});
