/*
 * Puts births down wrongly, then corrects them or takes them back, and reads the result from the
 * books that had copied the tag or the day: events, medicine book, deadlines, reports and
 * breeding. Some cases play a second phone through onPhone, which joins the farm from a backup and
 * exchanges records by syncNow. Where a test names an animal '0' or '1', that is the id
 * keepAnimals gave it by its place in the call.
 */
import { expect, test, vi } from 'vitest';
import { born, keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { onPhone } from '@/dev/onPhone';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { addDays, todayIso } from '@/lib/base/days';
import { newMovement, saveMovement } from '@/lib/herd/movement/movement';
import { createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { medicineBook, recordTreatment } from '@/lib/store/health/treatments';
import {
  getAnimal,
  listAnimals,
  markPassportApplied,
  recordDeath,
  recordMovement,
  setAnimalGroup,
  type AnimalRecord,
} from '@/lib/store/herd/animals';
import { cowBreeding, recordBreeding, sireBreedFor } from '@/lib/store/herd/breeding';
import { passportDeadlines } from '@/lib/store/herd/deadlines';
import { animalEvents, recentEvents, recordWeight } from '@/lib/store/herd/events';
import { advanceGroups } from '@/lib/store/herd/groups';
import { IMPORTED } from '@/lib/store/herd/herdImport';
import { reportsDue } from '@/lib/store/herd/reports';
import { lastWeighing } from '@/lib/store/herd/weighings';
import { giveTag } from './birthTags';
import { saveCalfDetails, NO_DETAILS } from './calfDetails';
import { canTakeBackBirth, correctBirth, takeBackBirth, takeOffCalf } from './wrongBirth';

freshFarm();
freshHost();
const [COW, WRONG, RIGHT] = ['UK341234100017', 'UK341234300114', 'UK341234300121'];

// The clock stands at 2 January 2027, so the wrong birth a year earlier makes the calf old enough
// for advanceGroups to move it to 'Store cattle'. Once the year is right it has to be a 'Calf'
// again.
test('a calf that was put down under the wrong year, sex and tag is as if it had been right at once', async () => {
  vi.setSystemTime('2027-01-02T12:00Z');
  const { id } = await born(WRONG, { dob: '2026-01-02', damTag: COW });
  await saveCalfDetails(id, { ...NO_DETAILS, weight: '41' }, '2026-01-02');
  const given = { product: 'Betamox', batch: 'B1', treatedAt: '2027-01-02', withdrawalDays: 20 };
  await recordTreatment({ animals: [{ id, tag: WRONG }], ...given });
  await advanceGroups();
  expect(await getAnimal(id)).toMatchObject({ groupName: 'Store cattle' });
  // The tag is typed without its country letters and with a space, and still has to be kept in its
  // full form.
  await wholeOrNot(() => correctBirth({ id }, { tag: '341234 300121', sex: 'male', dob: '2027-01-02' }));
  expect(await getAnimal(id)).toMatchObject({
    ...{ tag: RIGHT, sex: 'male', femaleType: null, dob: '2027-01-02', groupName: 'Calf' },
  });
  // The weight was put down for the day of birth, so it moves along with that day. The treatment
  // was given on 2 January 2027 from the start and keeps its date.
  expect((await animalEvents(id)).map(({ type, happenedAt }) => `${type} ${happenedAt}`)).toEqual([
    'treatment 2027-01-02',
    'weight 2027-01-02',
    'birth 2027-01-02',
  ]);
  expect(await medicineBook()).toMatchObject([{ animalTag: RIGHT }]);
  expect(await passportDeadlines()).toMatchObject([{ tag: RIGHT, daysLeft: 27 }]);
  // The later tests reckon from todayIso(), so the set clock must not last beyond this one.
  vi.useRealTimers();
});

// Tag and weight are both 41 on purpose. Replacing the old tag wherever its digits occur in the
// events would turn the weight into a tag number as well.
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
  // Two calves without a tag, from the same mother and with the same day, stand for one birth that
  // was written down twice.
  const [first, second] = [await born('', { damTag: COW }), await born('', { damTag: COW })];
  expect(await canTakeBackBirth(second)).toBe(true);
  await wholeOrNot(() => takeBackBirth(second));
  expect((await listAnimals()).map(({ id }) => id).sort()).toEqual(['0', first.id].sort());
  // The mother's last calving still has the day of the calf that stayed, so taking back the double
  // must not wipe it.
  expect(await cowBreeding((await getAnimal('0'))!)).toMatchObject({ lastCalved: first.dob });
  // A death is a record of its own about the calf, and from then on the birth can no longer be
  // taken back.
  await recordDeath({ animalId: first.id, date: '2025-03-02' });
  expect(await canTakeBackBirth(first)).toBe(false);
});

test('of a calf that two phones have under two days one stays, whichever of them takes the other back', async () => {
  const first = await born(RIGHT, { dob: '2027-01-01' });
  const farm = await createFarmBackup('Hill Farm');
  const partner = <T>(work: () => Promise<T>) => onPhone('partner', work);
  // The partner writes the calf down before joining the farm, so the two records come about
  // separately, with the same tag but a day apart.
  await partner(async () => {
    await born(RIGHT, { dob: '2027-01-02' });
    await joinFarm(farm);
  });
  await syncNow();
  // Takes back the first calf for which it is allowed and stops there, so each phone removes one
  // at most and does not pick which.
  const takeBackOne = async () => {
    for (const calf of await listAnimals()) if (await canTakeBackBirth(calf)) return takeBackBirth(calf);
  };
  await takeBackOne();
  // The test runs no sync between the two removals, so the partner chooses without being told what
  // the first phone did. If the two chose differently, both calves could be lost.
  await partner(takeBackOne);
  // Two rounds, so that what one phone sends can reach the other and anything that follows from it
  // can come back.
  for (let run = 0; run < 2; run++) {
    await syncNow();
    await partner(syncNow);
  }
  const ids = async () => (await listAnimals()).map(({ id }) => id);
  // Both phones must end with the same calf, not just with one each. That last one can then no
  // longer be taken back.
  expect([await ids(), await partner(ids)]).toEqual([[first.id], [first.id]]);
  await expect(takeBackBirth(first)).rejects.toThrow('Nothing was taken off');
});

test('a calf that has had its tag and a medicine from another phone meanwhile stays', async () => {
  const calf = await born();
  const farm = await createFarmBackup('Hill Farm');
  await onPhone('partner', async () => {
    await joinFarm(farm);
    await giveTag(calf, RIGHT);
    const given = { product: 'Betamox', batch: 'B1', treatedAt: todayIso(), withdrawalDays: 28 };
    await recordTreatment({ animals: [{ ...calf, tag: RIGHT }], ...given });
    await syncNow();
  });
  // The calf in hand still has no tag, and the test has not synced this phone since the partner
  // wrote to it. The refusal, and the tag read afterwards, show that takeOffCalf goes by newer
  // records than the object it is given.
  await expect(takeOffCalf(calf)).rejects.toThrow('Nothing was taken off');
  expect(await getAnimal(calf.id)).toMatchObject({ tag: RIGHT });
});

// Both calves are first made 70 days old, so that advanceGroups moves them on by age, and one is
// then put into 'Finishers' by hand. When the day of birth becomes today, the move by age is
// undone and the farmer's choice is kept.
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

test('two calves under each other’s tags change places, also once they are registered; what each was given stays its own', async () => {
  const [one, two] = [await born(WRONG), await born(RIGHT)];
  await markPassportApplied(one.id);
  const given = { batch: 'B1', treatedAt: '2025-03-02', withdrawalDays: 20 };
  await recordTreatment({ animals: [one], product: 'Betamox', ...given });
  await recordTreatment({ animals: [two], product: 'Metacam', ...given });
  // The tag asked for still belongs to the other calf, so a direct swap is refused. The way round
  // is to clear one tag, give the freed number to the second calf, and then tag the first.
  await expect(correctBirth(one, { tag: RIGHT })).rejects.toThrow('clear this one’s first');
  await correctBirth(one, { tag: '' });
  await correctBirth(two, { tag: WRONG });
  await giveTag(one, RIGHT);
  // The medicine stays with the animal and not with the number: Betamox was given to the first
  // calf under WRONG and is now listed under RIGHT, and Metacam the other way round.
  expect(await medicineBook()).toEqual([
    expect.objectContaining({ animalTag: WRONG, product: 'Metacam' }),
    expect.objectContaining({ animalTag: RIGHT, product: 'Betamox' }),
  ]);
});

// She came by a movement and was not born here, so her day of birth may change without moving
// other dates: her arrival and her calving both stay on today.
test('a cow that came on under a wrong tag and day of birth is right in all books, and the mother of her calves', async () => {
  const today = todayIso();
  await saveMovement({
    ...newMovement(today),
    direction: 'on',
    place: 'Hexham',
    coming: [{ tag: WRONG, kind: 'cow', dob: today }],
  });
  const [cow] = await listAnimals();
  await recordBreeding([
    { species: 'cattle', kind: 'served', happenedOn: '2026-03-01', animalId: cow!.id, animalTag: WRONG, sire: 'LIM' },
  ]);
  // The mother's tag is written with spaces here, unlike on her own record, and the calf must
  // still be found as hers when her tag is corrected.
  const calf = await born('', { damTag: 'UK 341234 300114', dob: today });
  await wholeOrNot(() => correctBirth(cow!, { tag: RIGHT, dob: '2021-04-01' }));
  expect(await getAnimal(cow!.id)).toMatchObject({ tag: RIGHT, dob: '2021-04-01', arrivedOn: today });
  expect((await animalEvents(cow!.id)).map(({ happenedAt }) => happenedAt)).toEqual([today, today]); // she came, and calved
  const told = (await recentEvents()).map(({ details }) => details);
  expect(told).toContain(IMPORTED + RIGHT); // by which the holding register knows that her birth was registered elsewhere
  expect(await reportsDue()).toMatchObject([{ animalTag: RIGHT, happenedAt: today }]);
  // The service was recorded under the old tag, so finding its sire by the new one shows that the
  // breeding record followed too.
  expect(await sireBreedFor(RIGHT, today)).toBe('LIM');
  expect(await cowBreeding((await getAnimal(cow!.id))!)).toMatchObject({ lastCalved: today });
  expect((await animalEvents(calf.id)).map(({ details }) => details)).toEqual([`Born — dam ${RIGHT}`]);
});

test('what another phone records under the wrong tag, before it hears of the right one, follows too', async () => {
  const cow = { id: 'cow', tag: WRONG };
  await keepAnimals(cow);
  const farm = await createFarmBackup('Hill Farm');
  const partner = <T>(work: () => Promise<T>) => onPhone('partner', work);
  await partner(() => joinFarm(farm));
  await correctBirth(cow, { tag: RIGHT });
  const day = todayIso();
  // The partner has not synced since the correction, so both records go out under the wrong tag
  // and reach this phone after the tag was put right. Changing just the records that exist at the
  // moment of correcting would miss them.
  await partner(async () => {
    await recordTreatment({ animals: [cow], product: 'Betamox', batch: 'B1', treatedAt: day, withdrawalDays: 20 });
    await recordMovement({ animalId: 'cow', direction: 'off', place: 'Hexham', date: day });
  });
  for (let run = 0; run < 2; run++) {
    await syncNow();
    await partner(syncNow);
  }
  await syncNow();
  // One treatment and one movement to report make two tags for each phone, and all four have to be
  // the right one.
  const named = async () => [...(await medicineBook()), ...(await reportsDue())].map(({ animalTag }) => animalTag);
  expect([await named(), await partner(named)]).toEqual([
    [RIGHT, RIGHT],
    [RIGHT, RIGHT],
  ]);
});

const BORN = '2026-11-05';
const calved = (dob: string) => born('', { damTag: COW, dob });
// Each row gives what the first cow was before, what happens to her after the wrongly placed calf,
// what she should be once that calf is moved to its true mother, and the days that should remain
// among her events.
test.each<[string, Partial<AnimalRecord>, () => Promise<unknown>, Partial<AnimalRecord>, string[]]>([
  ['a heifer', { femaleType: 'heifer' }, async () => {}, { femaleType: 'heifer', groupName: 'Store cattle' }, []],
  ['a cow', { femaleType: 'cow' }, async () => {}, { femaleType: 'cow', groupName: 'Store cattle' }, []],
  ['one that nobody marked', {}, async () => {}, { femaleType: null, groupName: 'Store cattle' }, []],
  [
    'one that has a group of the farmer’s since',
    { femaleType: 'heifer' },
    () => setAnimalGroup('0', 'Finishers'),
    { femaleType: 'heifer', groupName: 'Finishers' },
    [],
  ],
  [
    'one that calved since',
    { femaleType: 'heifer' },
    () => calved('2026-12-20'),
    { femaleType: 'cow', groupName: 'Breeding' },
    ['2026-12-20'],
  ],
  [
    'one whose calf of a day before was written down late',
    { femaleType: 'heifer' },
    () => calved('2026-09-05'),
    { femaleType: 'cow', groupName: 'Breeding' },
    ['2026-09-05'],
  ],
  [
    'one that calved long before',
    { femaleType: 'cow' },
    () => born(RIGHT, { damTag: COW, dob: '2025-11-05' }),
    { femaleType: 'cow', groupName: 'Store cattle' },
    [],
  ],
])('%s is what she was once her calf has its true mother, and so is that one once it never was', async (...row) => {
  const [, before, since, after, told] = row;
  const female = { sex: 'female', dob: '2024-03-01', groupName: 'Finishers' } as const;
  // Both start in 'Finishers' and the calving moves them to 'Breeding'. Undoing it does not bring
  // the old group back: the rows expect 'Store cattle' unless the farmer chose a group since or
  // another calving keeps her in 'Breeding'.
  await keepAnimals({ ...female, ...before, tag: COW }, { ...female, femaleType: 'heifer', tag: WRONG });
  const calf = await calved(BORN);
  expect(await getAnimal('0')).toMatchObject({ femaleType: 'cow', groupName: 'Breeding' });
  await since();
  // Changes nothing but the mother, so one correction has to undo the calving for the first cow
  // and make it count for the second.
  await wholeOrNot(() => correctBirth(calf, { damTag: WRONG }));
  expect(await getAnimal('0')).toMatchObject(after);
  expect((await animalEvents('0')).map(({ happenedAt }) => happenedAt)).toEqual(told);
  expect(await getAnimal('1')).toMatchObject({ femaleType: 'cow', groupName: 'Breeding' });
  // With the birth gone altogether, the second cow is a heifer again and has no event left, as
  // though she had not calved.
  await wholeOrNot(() => takeBackBirth(calf));
  expect(await getAnimal('1')).toMatchObject({ femaleType: 'heifer', groupName: 'Store cattle' });
  expect(await animalEvents('1')).toEqual([]);
});

// The two calves share one calving event on their mother. After the first moves to 4 November the
// event stays on the 5th, because the twin still has that day. When the twin moves to the 3rd the
// event goes with it, and when the twin is taken back it falls to the 4th, the day of the calf
// that is left.
test('a calf’s day is its mother’s too; a twin, or the same calving under another day, keeps her a cow', async () => {
  await keepAnimals({ tag: COW, sex: 'female', femaleType: 'heifer', groupName: 'Store cattle', dob: '2024-03-01' });
  const [one, twin] = [await calved(BORN), await calved(BORN)];
  const days = async () => (await animalEvents('0')).map(({ happenedAt }) => happenedAt);
  await correctBirth(one, { dob: '2026-11-04' });
  expect(await days()).toEqual([BORN]);
  await correctBirth(twin, { dob: '2026-11-03' });
  expect(await days()).toEqual(['2026-11-03']);
  await takeBackBirth(twin);
  expect(await days()).toEqual(['2026-11-04']);
  expect(await getAnimal('0')).toMatchObject({ femaleType: 'cow', groupName: 'Breeding' });
});
