import { expect, test, vi } from 'vitest';
import { born, keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { medicineBook, recordTreatment } from '@/lib/store/health/treatments';
import { getAnimal, listAnimals, recordDeath, type AnimalRecord } from '@/lib/store/herd/animals';
import { cowBreeding } from '@/lib/store/herd/breeding';
import { passportDeadlines } from '@/lib/store/herd/deadlines';
import { animalEvents, recordWeight } from '@/lib/store/herd/events';
import { advanceGroups } from '@/lib/store/herd/groups';
import { lastWeighing } from '@/lib/store/herd/weighings';
import { saveCalfDetails, NO_DETAILS } from './calfDetails';
import { canTakeBackBirth, correctBirth, takeBackBirth } from './wrongBirth';

freshFarm();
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
  await correctBirth({ id }, { tag: RIGHT, sex: null, dob: '2027-01-01' });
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

test('a calf with its tag can go only where it is there twice', async () => {
  const calf = await born(RIGHT, { dob: '2027-01-01' });
  expect(await mayGo(calf)).toBe(false);
  const again = await born(RIGHT, { dob: '2027-01-02' });
  expect([await mayGo(calf), await mayGo(again)]).toEqual([true, true]);
});
