import { beforeEach, describe, expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { onPhone } from '@/dev/onPhone';
import { keep } from '@/lib/device/keptNotices';
import type { Scheduled } from '@/lib/device/notify';
import { pressNotice, shown, waiting } from '@/lib/device/notify.node';
import { createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { save, write } from '@/lib/store/db';
import { addMachineJob, listMachineJobs } from '@/lib/store/health/machines';
import { recordTreatment } from '@/lib/store/health/treatments';
import {
  getAnimal,
  markPassportApplied,
  recordMovement,
  setAnimalGroup,
  setAnimalGroupMany,
} from '@/lib/store/herd/animals';
import { markManyReported, openReport, reportsDue } from '@/lib/store/herd/reports';
import { removeMeta, setMeta } from '@/lib/store/meta';
import { addBill, getBill } from '@/lib/store/money/bills';
import { setBusinessProfile } from '@/lib/store/money/business';
import { setPaidOn } from '@/lib/store/money/payments';
import { pendingSupportMessages } from '@/lib/store/talk/support';
import { onNotificationOpen, prepareNotices } from './notices';
import { rescheduleDeadlineNotifications } from './reminders';
import { listSnoozes } from './snoozes';

process.env.TZ = 'Europe/London';
prepareNotices();

freshFarm();
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  vi.setSystemTime('2026-03-28T23:30Z'); // the clocks go forward in the night
  waiting.length = shown.length = 0;
  return () => vi.useRealTimers();
});

let count = 0;
const notice = (category: string, data: Scheduled['data'] = {}, title = 'Title'): Scheduled => ({
  id: `${++count}`,
  title,
  body: 'Body',
  category,
  data: { screen: '/there', ...data },
});

test.each(['standard', 'cash'] as const)('“Mark paid” means today, on %s accounting too', async (vatAccounting) => {
  await setBusinessProfile({ vatAccounting });
  const [billId, paidId] = [
    await addBill({ payee: 'Vet', dueDate: '2026-03-31' }),
    await addBill({ payee: 'Feeds', dueDate: '2026-03-31' }),
  ];
  await setPaidOn('bill', paidId, '2026-03-02');
  for (const id of [billId, paidId]) await pressNotice(notice('bill', { billId: id }), 'Mark paid');
  const days = [(await getBill(billId))?.paidOn, (await getBill(paidId))?.paidOn];
  expect(days).toEqual(['2026-03-28', '2026-03-02']); // what is paid already is left alone
});

test.each([
  ['heifer', 'Keep to breed', {}, 'Breeding'],
  ['heifer', 'Finish', {}, 'Finishers'],
  ['move', 'Move now', { to: 'Youngstock' }, 'Youngstock'],
  ['move', 'Move now', {}, 'Calf'],
])('%s: “%s” with %o leaves the animal in %4$s', async (category, button, data, group) => {
  await keepAnimals({ id: 'a', groupName: 'Calf' });
  const asked = notice(category, { animalIds: ['a'], ...data });
  await pressNotice(asked, button);
  expect((await getAnimal('a'))?.groupName).toBe(group);

  // An Android phone tells of the press again, the next time that the app is opened.
  await setAnimalGroup('a', 'Store cattle');
  await pressNotice(asked, button);
  expect((await getAnimal('a'))?.groupName).toBe('Store cattle');
});

test('“Done” records the service again, with the next one as far off as before; a press that comes twice counts once', async () => {
  await addMachineJob({ machine: 'Tractor', job: 'Service', doneOn: '2025-03-01', nextDue: '2025-08-29' });
  await addMachineJob({ machine: 'Quad', job: 'Oil', doneOn: '2025-03-01' });
  for (const { id } of await listMachineJobs()) {
    const due = notice('service', { jobId: id });
    await Promise.all([pressNotice(due, 'Done'), pressNotice(due, 'Done')]);
  }
  const recorded = (await listMachineJobs()).slice(0, -2).map(({ machine, nextDue }) => `${machine} ${nextDue}`);
  expect(recorded.sort()).toEqual(['Quad null', 'Tractor 2026-09-25']);
});

test('an old notice neither undoes nor doubles what was done in the app since', async () => {
  await keepAnimals({ id: 'a', groupName: 'Breeding' }, { id: 'b', groupName: 'Store cattle' });
  await pressNotice(notice('move', { animalIds: ['a', 'b'], to: 'Youngstock' }), 'Move now');
  expect([(await getAnimal('a'))?.groupName, (await getAnimal('b'))?.groupName]).toEqual(['Breeding', 'Store cattle']);

  await addMachineJob({ machine: 'Tractor', job: 'Full service', doneOn: '2025-03-01', nextDue: '2026-03-25' });
  await addMachineJob({ machine: 'Tractor', job: 'Service & filters', doneOn: '2026-03-20' });
  await pressNotice(notice('service', { jobId: (await listMachineJobs())[1]!.id }), 'Done');
  expect(await listMachineJobs()).toHaveLength(2);
});

test.each([
  ['deadline', 'Remind me tomorrow', '2026-03-29T08:00:00.000Z'],
  ['move', 'Not yet', '2026-04-04T08:00:00.000Z'],
  ['today', 'Remind me in 3 hours', '2026-03-29T02:30:00.000Z'],
])('%s: “%s” puts the reminder off, and no longer says "tomorrow"', async (category, button, at) => {
  for (let times = 0; times < 2; times++)
    await pressNotice(notice(category, { more: 1 }, 'Passport due tomorrow'), button);
  const kept = { title: 'Passport due', body: 'Body', data: { screen: '/there', more: 1 } };
  expect(await listSnoozes()).toEqual([{ ...kept, categoryId: category, at }]);
  expect(waiting).toMatchObject([{ ...kept, category, at: new Date(at) }]);
});

const tomorrow = async () => {
  await rescheduleDeadlineNotifications();
  return waiting.filter(({ at }) => at.toISOString() === '2026-03-29T08:00:00.000Z').map(({ title }) => title);
};

test('what was put off comes once, and no more when its work is done', async () => {
  const [steer, heifer] = [
    { sex: 'male', maleType: 'steer', passportAppliedAt: '2024-01-01' },
    { sex: 'female', femaleType: 'heifer', passportAppliedAt: '2024-01-01', groupName: 'Store cattle' },
  ] as const;
  await keepAnimals(
    { id: 'calf', dob: '2026-03-05', groupName: 'Breeding' },
    { ...steer, id: 'old', dob: '2023-10-12', groupName: 'Finishers' },
    { ...steer, id: 'bull', maleType: 'bull', dob: '2024-12-12', groupName: 'Finishers' },
    { ...heifer, id: 'one', dob: '2024-11-29' },
    { ...heifer, id: 'two', dob: '2024-11-29' },
  );
  await save((db) => openReport(db, { animalId: 'x', animalTag: 'X', kind: 'death', happenedAt: '2026-03-24' }));
  const wormer = { animals: [{ id: 'old', tag: 'UK1' }], product: 'Worm', batch: '', withdrawalDays: 0 };
  await recordTreatment({ ...wormer, treatedAt: '2026-03-01', redoseOn: '2026-04-05' });
  const billId = await addBill({ payee: 'Vet', dueDate: '2026-04-01' });
  const due = ['Bull hits 16 months', '30 months coming up', 'Breeding or finishing?', 'Bill due'];
  expect(await tomorrow()).toEqual(due);
  for (const one of waiting.filter(({ category }) => category === 'deadline' || category === 'bill'))
    await pressNotice(one, 'Remind me tomorrow');
  expect(await tomorrow()).toEqual([...due, 'Tell BCMS', 'Passport due', 'Due again soon']);

  await setPaidOn('bill', billId, '2026-03-28');
  await markPassportApplied('calf');
  await setAnimalGroupMany(['one', 'two'], 'Breeding');
  await markManyReported((await reportsDue()).map(({ id }) => id));
  await recordTreatment({ ...wormer, treatedAt: '2026-03-28' });
  for (const animalId of ['old', 'bull'])
    await recordMovement({ animalId, direction: 'off', place: 'Mart', date: '2026-03-28' });
  expect(await tomorrow()).toEqual([]);
});

test('a reply waits on the phone until it can go; one without words doesn’t', async () => {
  await pressNotice(notice('chat'), 'Reply', '  ');
  await pressNotice(notice('chat'), 'Reply', ' Thanks ');
  expect((await pendingSupportMessages()).map(({ body }) => body)).toEqual(['Thanks']);
});

describe('on a farm with a service host', () => {
  const host = freshHost();

  test('“Done” pressed on both phones is one service', async () => {
    await addMachineJob({ machine: 'Tractor', job: 'Service', doneOn: '2025-03-01', nextDue: '2026-03-25' });
    const due = notice('service', { jobId: (await listMachineJobs())[0]!.id });
    const farm = await createFarmBackup('Hill Farm');
    await onPhone('partner', () => joinFarm(farm));
    await pressNotice(due, 'Done');
    host.fault = () => 'lost';
    await onPhone('partner', () => pressNotice(due, 'Done'));
    host.fault = () => undefined;
    await onPhone('partner', syncNow);
    await syncNow();
    expect(await listMachineJobs()).toHaveLength(2);
  });

  test('a press takes its notice away at once, and its work ends all the same', async () => {
    await setMeta('farmCode', 'FARM01');
    let asked = false;
    host.fault = () => ((asked = true), 'never');
    const due = keep(notice('bill', { billId: await addBill({ payee: 'Vet', dueDate: '2026-03-31' }) }), shown);
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    let ended = false;
    const work = pressNotice(due, 'Mark paid').then(() => (ended = true));
    await vi.waitUntil(() => asked);
    expect([shown, ended]).toEqual([[], false]);
    await vi.advanceTimersByTimeAsync(60_000);
    await work;
  });
});

test('a button whose work fails leaves a notice that says so', async () => {
  await write((db) => db.run('ALTER TABLE bills RENAME TO lost'));
  await pressNotice(notice('bill', { billId: 'b' }, 'Bill due'), 'Mark paid');
  expect(shown).toMatchObject([
    { title: 'Bill due', body: 'That didn’t save. Open Tavrel and do it there.', data: { screen: '/there' } },
  ]);
});

test('a tap and “Open” lead to the notice’s screen, the latest one as soon as there is something to open it', async () => {
  await pressNotice(notice('open', { screen: '/early' }));
  await pressNotice(notice('open', { screen: '/herd' }), 'Open');
  const opened: string[] = [];
  const stop = onNotificationOpen((route) => opened.push(route));
  await pressNotice(notice('open', { screen: 'https://elsewhere' }));
  await pressNotice(notice('open', { screen: undefined }));
  await pressNotice(notice('bill', { billId: 'b' }), 'Mark paid');
  await setMeta('role', 'worker'); // of another farm, and sees none of this one's screens meanwhile
  await pressNotice(notice('open', { screen: '/bills' }));
  await removeMeta('role');
  await pressNotice(notice('open', { screen: '/to-file' }));
  stop();
  expect(opened).toEqual(['/herd', '/to-file']);
});
