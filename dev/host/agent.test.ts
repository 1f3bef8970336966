import { expect, test, vi } from 'vitest';
import { born } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { addDays, todayIso } from '@/lib/base/days';
import { sendForm } from '@/lib/herd/filing/agent';
import { bcmsHerdList } from '@/lib/herd/import/bcmsHerd';
import { parseChd } from '@/lib/herd/import/herdFile';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { save } from '@/lib/store/db';
import { animalsHere, getAnimal, recordDeath, recordMovement } from '@/lib/store/herd/animals';
import { birthFiling, getFilingManagedByUs, passportsToReturn, reportsDue } from '@/lib/store/herd/reports';
import { updateAll } from '@/lib/store/rows';
import { followHerdList } from '@/lib/today/herdList';
import { makeTestHerd } from './testHerd';

freshFarm();
const host = freshHost({ testHerd: () => makeTestHerd({ today: todayIso(), cattle: 60 }) });

const DAM = 'UK341234100017';
const KEEPER = { cph: '12/345/6789', name: 'Mr S Thornton', address: 'Beck House' };
const signature = { strokes: [[{ x: 1, y: 1 }]], width: 300, height: 170 };
const tomorrow = async () => {
  host.clock.daysAhead++;
  await syncNow();
};

test('from the day after the form, the agent files each morning what the night found owed', async () => {
  const today = todayIso();
  const cow = await born(DAM, { dob: '2020-05-01' });
  await save((db) => updateAll(db, 'animals', [cow.id], { passportAppliedAt: '2020-05-10' }));
  const calf = await born('UK341234200018', { damTag: DAM, breed: 'LIM', dob: today });
  const lacking = await born('UK341234300019', { damTag: DAM, dob: today });
  const farm = await createFarmBackup('Hill Farm');
  await sendForm(farm, KEEPER, signature);
  await syncNow();
  expect([await getFilingManagedByUs(), await bcmsHerdList(), await birthFiling(calf.id)]).toEqual([false, null, null]);

  await tomorrow();
  expect(await getFilingManagedByUs()).toBe(true);
  expect([await birthFiling(calf.id), await birthFiling(lacking.id)]).toEqual([
    { animalId: calf.id, inBatch: true, note: null },
    { animalId: lacking.id, inBatch: false, note: 'BCMS asks for its breed' },
  ]);
  const list = parseChd((await bcmsHerdList())!.csv);
  expect([list.ok, list.animals.map(({ tag, dob }) => [tag, dob])]).toEqual([true, [[DAM, '2020-05-01']]]);

  await recordDeath({ animalId: cow.id, date: today });
  await recordMovement({ animalId: lacking.id, direction: 'off', place: 'Hexham', date: addDays(today, 9) });
  const owed = async () => (await reportsDue()).map(({ animalId }) => animalId);
  await syncNow();
  expect(await owed()).toEqual([cow.id, lacking.id]);
  await tomorrow();
  expect(await owed()).toEqual([lacking.id]); // what is still to happen can't be filed
  expect([(await getAnimal(calf.id))?.passportAppliedAt, await birthFiling(calf.id)]).toEqual([
    addDays(today, 2),
    null,
  ]);
  expect(parseChd((await bcmsHerdList())!.csv).animals.map(({ tag }) => tag)).toEqual([calf.tag]);
});

test('a calf that died on the day after its birth went in has a passport to send back', async () => {
  const farm = await createFarmBackup('Hill Farm');
  await sendForm(farm, KEEPER, signature);
  const calf = await born('UK341234200018', { damTag: DAM, breed: 'LIM', dob: todayIso() });
  await syncNow();
  await tomorrow();
  await recordDeath({ animalId: calf.id, date: todayIso() });
  expect(await passportsToReturn()).toHaveLength(1);
  await syncNow();
  await tomorrow();
  expect(await birthFiling(calf.id)).toBeNull();
  expect(await passportsToReturn()).toHaveLength(1);
});

test('the list of each morning agrees with a farm that records all it does', async () => {
  const here = async () => (await animalsHere()).map(({ tag }) => tag).sort();
  const farm = await createFarmBackup('Our test farm', true);
  await sendForm(farm, KEEPER, signature);
  const before = await here();
  expect(before.length).toBeGreaterThan(50);
  vi.useFakeTimers({ toFake: ['Date'] });
  try {
    for (let morning = 0; morning < 6; morning++) {
      vi.setSystemTime(Date.now() + 2 * 86_400_000);
      await syncNow();
      expect(await followHerdList()).toBeNull();
    }
  } finally {
    vi.useRealTimers();
  }
  expect([await getFilingManagedByUs(), await here()]).toEqual([true, before]);
});
