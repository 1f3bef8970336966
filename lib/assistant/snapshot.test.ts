/*
 * Fills the farm's tables, takes a `farmSnapshot` and checks what would go to the assistant: which
 * rows, in what order, under which names, and what happens when a source is slow or can't be read.
 * Days are counted from one `today`, so the expected dates follow from the same day as the
 * records.
 */
import { expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { fillFarm } from '@/dev/farm';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { addDays, todayIso } from '@/lib/base/days';
import { SLICE } from '@/lib/link/slices';
import { write } from '@/lib/store/db';
import { addMachineJob } from '@/lib/store/health/machines';
import { recordTreatment } from '@/lib/store/health/treatments';
import { setFlockGroup } from '@/lib/store/herd/flock';
import { saveField } from '@/lib/store/land/fields';
import { polygonOf } from '@/lib/store/land/outlines';
import { insertAll } from '@/lib/store/rows';
import { farmSnapshot } from './snapshot';

freshFarm();
const host = freshHost();

const today = todayIso();
const inDays = (days: number) => addDays(today, days);

test('every animal and treatment goes along, without an id', async () => {
  // The prefix marks the ids, so that one search through the whole snapshot as text finds any that
  // slipped in.
  const rows = await fillFarm({ today, cattle: 100, prefix: 'the-id-' });
  const farm = await farmSnapshot();
  const tags = (lines: readonly { tag: string }[]) => lines.map(({ tag }) => tag).sort();
  expect(tags(farm.animals)).toEqual(tags(rows.animals));
  expect(farm.treatments.length).toBe(rows.treatments.length);
  // More rows than one slice holds, so `readAll` has to put several together without losing or
  // doubling any.
  expect(farm.treatments.length).toBeGreaterThan(SLICE);
  expect(JSON.stringify(farm).includes('the-id-')).toBe(false);
});

test('an older farm is known by what is due, not by what was settled years ago', async () => {
  const bill = (due: number, paid: number) =>
    ({ id: `${due}`, payee: 'Feeds', dueDate: inDays(due), paid, confirmed: 1, createdAt: '' }) as const;
  // Paid bills due from 1000 days ago up to 410 days ago (-1000 + 10 × 59). With the two unpaid
  // ones they make 62, of which the snapshot takes 40.
  const settled = Array.from({ length: 60 }, (_, i) => bill(-1000 + 10 * i, 1));
  await write((db) => insertAll(db, 'bills', [...settled, bill(9, 0), bill(-3, 0)]));
  // Each greasing falls due on the day of the next one: the latest in 30 days, the one before it
  // today. With Quad and Tractor there are 37 jobs, cut to 30.
  for (let back = 0; back < 35; back++) {
    const doneOn = inDays(-30 * back);
    await addMachineJob({ machine: 'Loader', job: 'Grease', doneOn, nextDue: addDays(doneOn, 30) });
  }
  await addMachineJob({ machine: 'Quad', job: 'Wash', doneOn: today });
  await addMachineJob({ machine: 'Tractor', job: 'Service', doneOn: inDays(-350), nextDue: inDays(15) });

  const { bills, machines } = await farmSnapshot();
  expect([bills.length, machines.length]).toEqual([40, 30]);
  // Unpaid bills come first, the soonest due leading, though they were inserted last. Paid ones
  // tie on the middle sort key and so fall to `dueDate DESC`: -410, then -420.
  expect(bills.slice(0, 4).map(({ dueDate }) => dueDate)).toEqual([-3, 9, -410, -420].map(inDays));
  // First the latest of each job by due date, where Quad without one sorts as "9999" and so comes
  // last. The fourth line begins the history: the Loader's greasing of 30 days ago, which was due
  // again today.
  expect(machines.slice(0, 4).map(({ machine, nextDue }) => [machine, nextDue])).toEqual([
    ['Tractor', inDays(15)],
    ['Loader', inDays(30)],
    ['Quad', null],
    ['Loader', today],
  ]);
});

test('a calf that was treated before it had its tag is known by it, also for its milk', async () => {
  await keepAnimals({ tag: 'UK123456100001' });
  // The treatment is tied to the animal by its id, from which `withNames` finds the tag of today.
  // The id itself is taken off again, so the exact comparison below has none.
  await recordTreatment({
    animals: [{ id: '0', tag: '' }],
    product: 'Alamycin',
    batch: 'B1',
    treatedAt: today,
    withdrawalDays: 28,
    withdrawalMilkDays: 7,
  });
  expect((await farmSnapshot()).treatments).toEqual([
    {
      animalTag: 'UK123456100001',
      product: 'Alamycin',
      batch: 'B1',
      dose: null,
      treatedAt: today,
      withdrawalDays: 28,
      withdrawalEnd: inDays(28),
      withdrawalMilkEnd: inDays(7),
    },
  ]);
});

test('satellites that don’t answer are waited for no longer than 15 seconds', async () => {
  const outline = polygonOf([
    [-2, 52],
    [-1.999, 52],
    [-1.999, 52.001],
  ]);
  await saveField({ name: 'Low Field', geometry: JSON.stringify(outline) });
  const asked = new Promise<void>((arrived) => {
    // The request for the greenness is noted and then never answered, so only the time limit can
    // end the wait.
    host.fault = (_, action) => (action === 'fieldGreen' ? (arrived(), 'never') : undefined);
  });
  // Faked before the snapshot starts, or its time limit would run on the real clock. Only these
  // two are replaced; everything else goes on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const farm = farmSnapshot();
  // The clock may be moved only once the request is out; moved earlier, it could pass before the
  // limit was set, and the snapshot would never finish.
  await asked;
  vi.advanceTimersByTime(15_000);
  expect((await farm).land?.fields).toMatchObject([{ name: 'Low Field', greenness: null }]);
  vi.useRealTimers();
});

test('sheep kept by head count go along, also on a farm without a map', async () => {
  await setFlockGroup('Breeding ewes', 120);
  // Without land the flock is read by itself. Once there is a field, `land.stock` tells of the
  // same sheep and `flock` is left out, so that they aren't counted twice.
  expect(await farmSnapshot()).toMatchObject({ land: undefined, flock: [{ name: 'Breeding ewes', headCount: 120 }] });
  await saveField({ name: 'Low Field' });
  const { land, flock } = await farmSnapshot();
  expect([land?.stock, flock]).toMatchObject([[{ group: 'Breeding ewes', head: 120 }], undefined]);
});

test('what cannot be read is left out only where the answer would still be right', async () => {
  const lose = (table: string) => write((db) => db.run(`DROP TABLE ${table}`));
  await lose('customers');
  await lose('tovo_notes');
  await lose('fields');
  const farm = await farmSnapshot();
  expect([farm.invoicing.customers, farm.notebook, farm.land]).toEqual([[], undefined, undefined]);
  // Nothing catches this one: without the medicine book an answer about withdrawal could be wrong,
  // so the whole snapshot fails and no question goes out on it.
  await lose('treatments');
  await expect(farmSnapshot()).rejects.toThrow('treatments');
});
