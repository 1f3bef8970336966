import { beforeEach, expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import type { Fault } from '@/dev/host/server';
import { otherFarm } from '@/dev/otherFarm';
import type { Row } from '@/lib/store/schema';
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
/** The same for the booking; then the list can't be read again. */
function failAfter(fault: Fault) {
  let asked = 0;
  host.fault = (_, action) =>
    action === 'workerAddShift' ? fault : action === 'workerShifts' && asked++ ? 'lost' : undefined;
}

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
  failAfter('reply lost');
  await expect(putDown(eight)).rejects.toThrow('may be down already');
  await expect(putDown(next)).rejects.toThrow('may be down already');
  befalls({});
  expect([await putDown(next), hours()]).toEqual([expect.objectContaining(eight), [8, 8, 8]]);
  await putDown(next);
  expect(hours().sort()).toEqual([8, 8, 8, next.hours]);
});

test('hours of another day are kept in place of those that may have arrived', async () => {
  failAfter('reply lost');
  await expect(putDown(eight)).rejects.toThrow('may be down already');
  const next = { ...eight, workedOn: '2026-12-30', hours: 7 };
  await expect(putDown(next)).rejects.toThrow('nothing was lost');
  expect(await keptBooking()).toEqual(next);
  farm.put({ ...farm.shifts()[0]!, id: 'double' });
  befalls({});
  expect([await putDown(next), hours().sort()]).toEqual([undefined, [7, 8]]);
});

test('hours that never arrived go once, and a look finds those that did', async () => {
  befalls({ workerAddShift: 'lost' });
  await expect(putDown(eight)).rejects.toThrow('may be down already');
  expect((await findShifts()).arrived).toBeUndefined();
  befalls({});
  await putDown(eight);
  expect(hours()).toEqual([8]);

  failAfter('reply lost');
  await expect(putDown({ ...eight, note: '' })).rejects.toThrow('may be down already');
  befalls({});
  expect((await findShifts()).arrived).toMatchObject({ hours: 8, note: '' });
  expect([(await myShifts()).length, await keptBooking()]).toEqual([2, null]);
});

test('hours that the open screen finds at the same moment aren’t sent again', async () => {
  failAfter('reply lost');
  await expect(putDown(eight)).rejects.toThrow('may be down already');
  befalls({});
  const [found] = await Promise.all([putDown(eight), findShifts()]); // as when signal returns
  expect([found, hours()]).toEqual([expect.objectContaining(eight), [8]]);
});

test('hours that the connection doubled count once, the approved ones where the farm was faster', async () => {
  befalls({ workerAddShift: 'twice' });
  await putDown(eight);
  expect(hours()).toEqual([8]);

  failAfter('reply lost');
  await expect(putDown({ ...eight, hours: 9 })).rejects.toThrow('may be down already');
  const nine = farm.shifts().find((shift) => shift.hours === 9)!;
  farm.put({ ...nine, id: 'approved', approved: 1 });
  befalls({});
  expect((await findShifts()).shifts.map(({ id }) => id)).toEqual(['approved', expect.not.stringContaining(nine.id)]);
  expect(hours().sort()).toEqual([8, 9]);
});

test('a double that no look could find at first is taken back by a later one, and new hours that say the same go', async () => {
  failAfter('twice');
  await putDown(eight);
  expect([hours(), await keptBooking()]).toEqual([[8, 8], null]);
  befalls({});
  await putDown(eight);
  expect(hours()).toEqual([8, 8]);
  await findShifts();
  expect(hours()).toEqual([8, 8]);
});

test.each<[string, Partial<Row<'shifts'>>]>([
  ['approved them with other hours', { hours: 7.5, approved: 1 }],
  ['moved them to the day before', { workedOn: '2026-12-30' }],
])('hours without an answer have arrived, too, where the farm %s before the phone looked', async (_, change) => {
  failAfter('reply lost');
  await expect(putDown(eight)).rejects.toThrow('may be down already');
  farm.put({ ...farm.shifts()[0]!, ...change });
  befalls({});
  expect([await putDown(eight), farm.shifts()]).toEqual([
    expect.objectContaining(eight),
    [expect.objectContaining(change)],
  ]);
});

test.each(Array.from({ length: 20 }, (_, n) => n + 1))(
  'on a line that fails as it likes all get there once: %i',
  async (seed) => {
    let last = seed * 7919;
    const chance = () => (last = (last * 48_271) % 2_147_483_647) / 2_147_483_647;
    host.fault = () => (['lost', 'reply lost', 'twice'] as const)[Math.floor(chance() * 5)];
    for (const hours of [8, 8, 4]) {
      let isDown = false; // the form is empty then
      const look = async () => {
        const found = await findShifts();
        isDown ||= !!found.arrived;
        return found;
      };
      while (!isDown) {
        if (chance() < 0.3) look().catch(() => {}); // the app came to the front
        await putDown({ ...eight, hours }, look).then(
          () => (isDown = true),
          () => {},
        );
      }
    }
    befalls({});
    await findShifts();
    expect(hours().sort()).toEqual([4, 8, 8]);
  },
);

test('a refusal is told in its own words', async () => {
  await expect(putDown({ ...eight, workedOn: '2999-01-01' })).rejects.toThrow("hasn't happened yet");
  farm.close();
  await expect(putDown(eight)).rejects.toThrow('no longer on the farm');
});
