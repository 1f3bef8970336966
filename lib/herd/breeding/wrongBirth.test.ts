import { expect, test, vi } from 'vitest';
import { born, keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { onPhone } from '@/dev/onPhone';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { addDays, todayIso } from '@/lib/base/days';
import { createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { write } from '@/lib/store/db';
import { medicineBook, recordTreatment } from '@/lib/store/health/treatments';
import {
  getAnimal,
  listAnimals,
  markPassportApplied,
  recordDeath,
  setAnimalGroup,
  type AnimalRecord,
} from '@/lib/store/herd/animals';
import { cowBreeding } from '@/lib/store/herd/breeding';
import { passportDeadlines } from '@/lib/store/herd/deadlines';
import { animalEvents, recordWeight } from '@/lib/store/herd/events';
import { advanceGroups } from '@/lib/store/herd/groups';
import { setFilingManagedByUs } from '@/lib/store/herd/reports';
import { lastWeighing } from '@/lib/store/herd/weighings';
import { update } from '@/lib/store/rows';
import { saveCalfDetails, NO_DETAILS } from './calfDetails';
import { canTakeBackBirth, correctBirth, takeBackBirth } from './wrongBirth';

freshFarm();
const host = freshHost();
const [COW, WRONG, RIGHT] = ['UK341234100017', 'UK341234300114', 'UK341234300121'];

const mayGo = async (calf: AnimalRecord) => canTakeBackBirth(calf, await animalEvents(calf.id));

test('a calf that was put down under the wrong year, sex and tag is as if it had been right at once', async () => {
  vi.setSystemTime('2027-01-02T12:00Z');
  const { id } = await born(WRONG, { dob: '2026-01-02', damTag: COW });
  await saveCalfDetails(id, { ...NO_DETAILS, weight: '41' }, '2026-01-02');
  const given = { product: 'Betamox', batch: 'B1', treatedAt: '2027-01-02', withdrawalDays: 20 };
  await recordTreatment({ animals: [{ id, tag: WRONG }], ...given });
  await advanceGroups();
  expect(await getAnimal(id)).toMatchObject({ groupName: 'Store cattle' });
  await wholeOrNot(() => correctBirth({ id }, { tag: '341234 300121', sex: 'male', dob: '2027-01-02' }));
  expect(await getAnimal(id)).toMatchObject({
    ...{ tag: RIGHT, sex: 'male', femaleType: null, dob: '2027-01-02', groupName: 'Calf' },
  });
  expect((await animalEvents(id)).map(({ type, happenedAt }) => `${type} ${happenedAt}`)).toEqual([
    'treatment 2027-01-02',
    'weight 2027-01-02',
    'birth 2027-01-02',
  ]);
  expect(await medicineBook()).toMatchObject([{ animalTag: RIGHT }]);
  expect(await passportDeadlines()).toMatchObject([{ tag: RIGHT, daysLeft: 27 }]);
  vi.useRealTimers();
});

test('a part of a tag is made whole in the calf’s tag, and not in its weight', async () => {
  const { id } = await born('41', { dob: '2027-01-01' });
  await recordWeight({ animalId: id, kg: 41, date: '2027-01-01' });
  const correct = (tag: string) => correctBirth({ id }, { tag, sex: null, dob: '2027-01-01' });
  await expect(correct('')).rejects.toThrow("This isn't a whole tag number.");
  await correct(RIGHT);
  expect(await getAnimal(id)).toMatchObject({ tag: RIGHT });
  expect(await lastWeighing(id)).toMatchObject({ kg: 41 });
});

test('a birth that two phones wrote down before the calf had its tag can go once; its mother calved all the same', async () => {
  await keepAnimals({ tag: COW, sex: 'female' });
  const [first, second] = [await born('', { damTag: COW }), await born('', { damTag: COW })];
  expect(await mayGo(second)).toBe(true);
  await wholeOrNot(() => takeBackBirth(second));
  expect((await listAnimals()).map(({ id }) => id).sort()).toEqual(['0', first.id].sort());
  expect(await cowBreeding((await getAnimal('0'))!)).toMatchObject({ lastCalved: first.dob });
  await recordDeath({ animalId: first.id, date: '2025-03-02' });
  expect(await mayGo(first)).toBe(false);
});

test('of a calf that two phones have under two days one stays, whichever of them takes the other back', async () => {
  const first = await born(RIGHT, { dob: '2027-01-01' });
  const farm = await createFarmBackup('Hill Farm');
  const partner = <T>(work: () => Promise<T>) => onPhone('partner', work);
  await partner(async () => {
    await born(RIGHT, { dob: '2027-01-02' });
    await joinFarm(farm);
  });
  await syncNow();
  const takeBackOne = async () => {
    for (const calf of await listAnimals()) if (await mayGo(calf)) return takeBackBirth(calf);
  };
  await takeBackOne();
  await partner(takeBackOne);
  for (let run = 0; run < 2; run++) {
    await syncNow();
    await partner(syncNow);
  }
  const ids = async () => (await listAnimals()).map(({ id }) => id);
  expect([await ids(), await partner(ids)]).toEqual([[first.id], [first.id]]);
  await expect(takeBackBirth(first)).rejects.toThrow('Nothing was taken off');
});

test('a calf that the farmer put into another group stays there, one that its age did goes back', async () => {
  const calves = [await born(), await born()];
  const dob = addDays(todayIso(), -70);
  for (const calf of calves) await correctBirth(calf, { tag: '', sex: 'female', dob });
  await advanceGroups();
  await setAnimalGroup(calves[1]!.id, 'Finishers');
  for (const calf of calves) await correctBirth(calf, { tag: '', sex: 'female', dob: todayIso() });
  const groups = calves.map(async ({ id }) => (await getAnimal(id))?.groupName);
  expect(await Promise.all(groups)).toEqual(['Calf', 'Finishers']);
});

test('a birth that we may have registered changes only once it is known that we haven’t', async () => {
  const { id } = await born(RIGHT);
  await createFarmBackup('Hill Farm');
  await setFilingManagedByUs(true);
  const correct = () => correctBirth({ id }, { tag: WRONG, sex: 'female', dob: '2025-03-01' });
  host.fault = () => 'lost';
  await correct(); // saved today, it goes tomorrow
  await write((db) => update(db, 'animals', id, { createdAt: '2025-03-01T12:00:00.000Z', tag: RIGHT }));
  await expect(correct()).rejects.toThrow('Needs signal');
  await markPassportApplied(id);
  await setFilingManagedByUs(false);
  await expect(correct()).rejects.toThrow('Registered already: BCMS has this birth as it stands.');
  expect(await getAnimal(id)).toMatchObject({ tag: RIGHT });
});
