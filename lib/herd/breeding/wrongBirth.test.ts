import { expect, test, vi } from 'vitest';
import { born, keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { onPhone } from '@/dev/onPhone';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { addDays, todayIso } from '@/lib/base/days';
import { createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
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
import { lastWeighing } from '@/lib/store/herd/weighings';
import { saveCalfDetails, NO_DETAILS } from './calfDetails';
import { canTakeBackBirth, correctBirth, takeBackBirth } from './wrongBirth';

freshFarm();
freshHost();
const [COW, WRONG, RIGHT] = ['UK341234100017', 'UK341234300114', 'UK341234300121'];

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
  await expect(correct('4')).rejects.toThrow("4 isn't a whole tag number.");
  await correct(RIGHT);
  expect(await getAnimal(id)).toMatchObject({ tag: RIGHT });
  expect(await lastWeighing(id)).toMatchObject({ kg: 41 });
});

test('a birth that two phones wrote down before the calf had its tag can go once; its mother calved all the same', async () => {
  await keepAnimals({ tag: COW, sex: 'female' });
  const [first, second] = [await born('', { damTag: COW }), await born('', { damTag: COW })];
  expect(await canTakeBackBirth(second)).toBe(true);
  await wholeOrNot(() => takeBackBirth(second));
  expect((await listAnimals()).map(({ id }) => id).sort()).toEqual(['0', first.id].sort());
  expect(await cowBreeding((await getAnimal('0'))!)).toMatchObject({ lastCalved: first.dob });
  await recordDeath({ animalId: first.id, date: '2025-03-02' });
  expect(await canTakeBackBirth(first)).toBe(false);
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
    for (const calf of await listAnimals()) if (await canTakeBackBirth(calf)) return takeBackBirth(calf);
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

test('a registered birth can be put right, too; of two calves under each other’s tags one is emptied first', async () => {
  const [one, two] = [await born(WRONG), await born(RIGHT)];
  await markPassportApplied(one.id);
  const give = ({ id }: AnimalRecord, tag: string) => correctBirth({ id }, { tag, sex: 'female', dob: '2025-03-01' });
  await expect(give(one, RIGHT)).rejects.toThrow('is on your register already');
  await give(one, '');
  await give(two, WRONG);
  await give(one, RIGHT);
  expect([(await getAnimal(one.id))?.tag, (await getAnimal(two.id))?.tag]).toEqual([RIGHT, WRONG]);
});

test('a heifer whose calf was another’s, or never was, is a heifer again', async () => {
  const heifer = { sex: 'female', femaleType: 'heifer', groupName: 'Finishers' } as const;
  await keepAnimals({ ...heifer, tag: COW }, { ...heifer, tag: WRONG });
  const calf = await born('', { damTag: COW });
  const types = async () => [(await getAnimal('0'))?.femaleType, (await getAnimal('1'))?.femaleType];
  expect(await types()).toEqual(['cow', 'heifer']);
  await correctBirth(calf, { tag: '', damTag: WRONG, sex: 'female', dob: '2025-03-01' });
  expect(await types()).toEqual(['heifer', 'cow']);
  await takeBackBirth(calf);
  expect(await types()).toEqual(['heifer', 'heifer']);
  expect([await animalEvents('0'), await animalEvents('1')]).toEqual([[], []]);
});
