import { expect, test } from 'vitest';
import { born } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { onPhone } from '@/dev/onPhone';
import { createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import { select, write } from '@/lib/store/db';
import { recordTreatment } from '@/lib/store/health/treatments';
import {
  listAnimals,
  recordDeath,
  recordMovement,
  setAnimalGroup,
  setPurchasePriceMany,
  setTag,
} from '@/lib/store/herd/animals';
import { importAnimals } from '@/lib/store/herd/herdImport';
import { markReported, recordDisposal, reportsDue } from '@/lib/store/herd/reports';
import { addFieldEvent, listFieldEvents } from '@/lib/store/land/fieldEvents';
import { listFields, saveField } from '@/lib/store/land/fields';
import { polygonOf } from '@/lib/store/land/outlines';
import { insertAll } from '@/lib/store/rows';
import { syncNow } from './sync';

freshFarm();
freshHost();

const TAG = 'UK123456100';
const tagOf = (n: number) => `${TAG}${String(n).padStart(3, '0')}`;
const list = [1, 2, 3, 4, 5].map((n) => ({ tag: tagOf(n), dob: '2024-03-01' }));

const animal = async (n: number) => {
  const found = await listAnimals(tagOf(n));
  expect(found).toHaveLength(1);
  return found[0]!;
};
const reportId = async (n: number) =>
  (await select<{ id: string }>(undefined, 'SELECT id FROM reports WHERE animalId = ?', (await animal(n)).id))[0]!.id;

/** What both phones hold once each has heard of the other. */
async function onBoth(read: () => Promise<unknown>) {
  for (let round = 0; round < 2; round++) {
    await onPhone('partner', syncNow);
    await syncNow();
  }
  await onPhone('partner', syncNow);
  const here = await read();
  expect(await onPhone('partner', read)).toEqual(here);
  return here;
}

test('what was recorded on a phone that joins stands beside what the farm knows of the same cattle', async () => {
  await importAnimals(list);
  await setAnimalGroup((await animal(4)).id, 'Breeding');
  await recordDeath({ animalId: (await animal(5)).id, date: '2027-01-01' });
  const farm = await createFarmBackup('Hill Farm');
  await onPhone('partner', async () => {
    await importAnimals(list);
    await recordDeath({ animalId: (await animal(1)).id, date: '2027-01-02' });
    await markReported(await reportId(1));
    await recordMovement({ animalId: (await animal(2)).id, direction: 'off', place: 'Hexham', date: '2027-01-02' });
    await setAnimalGroup((await animal(3)).id, 'Finishers');
    await setPurchasePriceMany([(await animal(3)).id], 900);
    await setAnimalGroup((await animal(4)).id, 'Finishers');
    await joinFarm(farm);
  });
  const read = async () => ({
    cattle: (await listAnimals())
      .map(({ tag, status, groupName, purchasePrice }) => [tag.slice(-1), status, groupName, purchasePrice])
      .sort(),
    owed: (await reportsDue()).map(({ kind, animalTag }) => `${kind} ${animalTag.slice(-1)}`).sort(),
  });
  expect(await onBoth(read)).toEqual({
    cattle: [
      ['1', 'dead', null, null],
      ['2', 'moved_off', null, null],
      ['3', 'on_farm', 'Finishers', 900],
      ['4', 'on_farm', 'Breeding', null],
      ['5', 'dead', null, null],
    ],
    owed: ['death 5', 'movement_off 2'],
  });
  await setAnimalGroup((await animal(3)).id, null);
  expect(await onBoth(async () => (await animal(3)).groupName)).toBeNull();
});

test('a phone that was set up from another one’s copy, before there was a farm, undoes nothing that was recorded since', async () => {
  await importAnimals(list.slice(0, 2));
  const copy = await listAnimals();
  await recordDeath({ animalId: (await animal(1)).id, date: '2027-01-02' });
  await setAnimalGroup((await animal(2)).id, 'Breeding');
  const farm = await createFarmBackup('Hill Farm');
  await onPhone('partner', async () => {
    await write((db) => insertAll(db, 'animals', copy));
    await setAnimalGroup((await animal(2)).id, 'Finishers');
    await setPurchasePriceMany([(await animal(2)).id], 900);
    await joinFarm(farm);
  });
  const read = async () =>
    (await listAnimals()).map(({ status, groupName, purchasePrice }) => [status, groupName, purchasePrice]).sort();
  expect(await onBoth(read)).toEqual([
    ['dead', null, null],
    ['on_farm', 'Breeding', 900],
  ]);
});

test('an animal that the farm has under another id is one with all that was recorded on it', async () => {
  const calf = await born('', { dob: '2024-03-01' });
  await setTag(calf.id, tagOf(1));
  const farm = await createFarmBackup('Hill Farm');
  await onPhone('partner', async () => {
    await importAnimals(list.slice(0, 1));
    const { id, tag } = await animal(1);
    const treated = { product: 'Betamox', batch: 'B1', treatedAt: '2027-01-02', withdrawalDays: 20 };
    await recordTreatment({ animals: [{ id, tag }], ...treated });
    await recordDeath({ animalId: id, date: '2027-01-03' });
    await joinFarm(farm);
  });
  const read = async () => {
    const { id, status } = await animal(1);
    return [
      id,
      status,
      await select(undefined, 'SELECT animalId, product FROM treatments'),
      await select(undefined, 'SELECT id, animalId FROM reports'),
    ];
  };
  expect(await onBoth(read)).toEqual([
    calf.id,
    'dead',
    [{ animalId: calf.id, product: 'Betamox' }],
    [{ id: `${calf.id}-death`, animalId: calf.id }],
  ]);
});

test('a birth that two phones wrote down is one calf, and calves born on two days under one tag stay two', async () => {
  const farm = await createFarmBackup('Hill Farm');
  await onPhone('partner', () => joinFarm(farm));
  await born(tagOf(1));
  const mine = await born(tagOf(2), { dob: '2026-12-01' });
  await recordDeath({ animalId: mine.id, date: '2027-01-02' });
  await onPhone('partner', async () => {
    await born(tagOf(1), { breed: 'AA' });
    const { id, tag } = await born(tagOf(2), { dob: '2026-12-24' });
    const treated = { product: 'Betamox', batch: 'B1', treatedAt: '2027-01-02', withdrawalDays: 20 };
    await recordTreatment({ animals: [{ id, tag }], ...treated });
  });
  await syncNow();
  const read = async () =>
    select(
      undefined,
      `SELECT SUBSTR(tag, -1) AS tag, dob, breed, status,
         (SELECT COUNT(*) FROM events WHERE animalId = animals.id AND type = 'birth') AS births,
         (SELECT COUNT(*) FROM reports WHERE animalId = animals.id) AS reports,
         (SELECT COUNT(*) FROM treatments WHERE animalId = animals.id) AS treated
       FROM animals ORDER BY dob`,
    );
  const calf = { births: 1, reports: 0, treated: 0, breed: null, status: 'on_farm' };
  expect(await onBoth(read)).toEqual([
    { ...calf, tag: '1', dob: '2025-03-01', breed: 'AA' },
    { ...calf, tag: '2', dob: '2026-12-01', status: 'dead', reports: 1 },
    { ...calf, tag: '2', dob: '2026-12-24', treated: 1 },
  ]);
});

test('two calves under one tag that both died are both reported', async () => {
  const farm = await createFarmBackup('Hill Farm');
  await onPhone('partner', () => joinFarm(farm));
  const { id } = await born(tagOf(1), { dob: '2026-12-01' });
  await syncNow();
  await recordDeath({ animalId: id, date: '2027-01-02' });
  await onPhone('partner', async () => {
    const other = await born(tagOf(1), { dob: '2026-12-24' });
    await recordDeath({ animalId: other.id, date: '2027-01-03' });
    await syncNow();
    await syncNow(); // as follows by itself once a run has changed something
  });
  const read = async () =>
    select(
      undefined,
      `SELECT dob, happenedAt FROM animals LEFT JOIN reports ON animalId = animals.id AND kind = 'death' ORDER BY dob`,
    );
  expect(await onBoth(read)).toEqual([
    { dob: '2026-12-01', happenedAt: '2027-01-02' },
    { dob: '2026-12-24', happenedAt: '2027-01-03' },
  ]);
});

test('of two calves under one tag the one that was sold is gone, whose sale looked like the other’s at first', async () => {
  const farm = await createFarmBackup('Hill Farm');
  await onPhone('partner', () => joinFarm(farm));
  await born(tagOf(1), { dob: '2026-12-01' });
  await syncNow();
  await onPhone('partner', async () => {
    const { id } = await born(tagOf(1), { dob: '2026-12-24' });
    await recordMovement({ animalId: id, direction: 'off', place: 'Hexham', date: '2027-01-02' });
    await syncNow();
  });
  await syncNow();
  const read = () => select(undefined, 'SELECT dob, status FROM animals ORDER BY dob');
  expect(await onBoth(read)).toEqual([
    { dob: '2026-12-01', status: 'on_farm' },
    { dob: '2026-12-24', status: 'moved_off' },
  ]);
});

test.each(['2027-01-02', '2027-01-03'])(
  'a death that both wrote down, one for %s, is one, and it stays known who was told and who collected',
  async (partners) => {
    await importAnimals(list.slice(0, 1));
    const farm = await createFarmBackup('Hill Farm');
    await onPhone('partner', () => joinFarm(farm));
    const dies = async (date: string) => recordDeath({ animalId: (await animal(1)).id, date });
    await dies('2027-01-02');
    await markReported(await reportId(1));
    await recordDisposal({ reportId: await reportId(1), collector: 'Ann', consignmentNo: 'C1' });
    await onPhone('partner', () => dies(partners));
    const read = async () => [
      await reportsDue(),
      await select(undefined, 'SELECT happenedAt, collector, consignmentNo FROM reports'),
      await select(undefined, `SELECT DISTINCT happenedAt FROM events WHERE type = 'death'`),
    ];
    // The partner's phone is the first to send what it has.
    const happenedAt = partners;
    expect(await onBoth(read)).toEqual([[], [{ happenedAt, collector: 'Ann', consignmentNo: 'C1' }], [{ happenedAt }]]);
  },
);

test('a cow that went to market and came home unsold is here, though another phone only knows that she went', async () => {
  await importAnimals(list.slice(0, 1));
  const farm = await createFarmBackup('Hill Farm');
  await onPhone('partner', () => joinFarm(farm));
  const moves = async (direction: 'on' | 'off') => {
    await recordMovement({ animalId: (await animal(1)).id, direction, place: 'Hexham', date: '2027-01-02' });
    await new Promise((later) => setTimeout(later, 2));
  };
  await moves('off');
  await onPhone('partner', () => moves('off'));
  await moves('on');
  expect(await onBoth(async () => (await animal(1)).status)).toBe('on_farm');
  await onPhone('partner', () => moves('off'));
  expect(await onBoth(async () => (await animal(1)).status)).toBe('moved_off');
});

test('a cow that the farm has sold stays sold, though a phone that joins it has only her purchase, and wrote that down later', async () => {
  await importAnimals(list.slice(0, 1));
  await recordMovement({ animalId: (await animal(1)).id, direction: 'off', place: 'Hexham', date: '2027-01-02' });
  const farm = await createFarmBackup('Hill Farm');
  await onPhone('partner', async () => {
    await importAnimals(list.slice(0, 1));
    await recordMovement({ animalId: (await animal(1)).id, direction: 'on', place: 'Kelso', date: '2026-01-02' });
    await joinFarm(farm);
  });
  const read = async () => (await animal(1)).status;
  expect(await onBoth(read)).toBe('moved_off');
  await setPurchasePriceMany([(await animal(1)).id], 900);
  expect(await onBoth(read)).toBe('moved_off');
});

test('what a phone knew of a death stays with the farm that it leaves', async () => {
  await importAnimals(list.slice(0, 1));
  const farm = await createFarmBackup('Hill Farm');
  const dies = async () => recordDeath({ animalId: (await animal(1)).id, date: '2027-01-02' });
  await onPhone('partner', async () => {
    await joinFarm(farm);
    await dies();
    await recordDisposal({ reportId: await reportId(1), collector: 'Ann' });
  });
  await dies();
  await syncNow();
  const other = await onPhone('other', () => createFarmBackup('Low Barn'));
  await onPhone('partner', () => joinFarm(other));
  await syncNow();
  expect(await select(undefined, 'SELECT collector FROM reports')).toEqual([{ collector: 'Ann' }]);
});

const square = (west: number, size = 0.002) =>
  JSON.stringify(
    polygonOf([
      [west, 52],
      [west + size, 52],
      [west + size, 52.002],
      [west, 52.002],
    ]),
  );

test('a field that the farm has already is one, and two that share a parcel reference stay two', async () => {
  const parts = [
    { name: 'Top', parcelRef: 'SJ1', geometry: square(-3) },
    { name: 'Over the lane', parcelRef: 'SJ1', geometry: square(-2.997) },
  ];
  for (const part of parts) await saveField(part);
  const farm = await createFarmBackup('Hill Farm');
  await onPhone('partner', async () => {
    await saveField({ name: 'Field SJ1', parcelRef: 'SJ1', geometry: square(-3, 0.0021), soil: 'Peaty' });
    await saveField({ name: 'Far', parcelRef: 'SJ1', geometry: square(-2.994) });
    const [, here] = await listFields();
    await addFieldEvent({ fieldId: here!.id, kind: 'lime', happenedOn: '2027-01-02' });
    await joinFarm(farm);
  });
  const read = async () => {
    const fields = await listFields();
    const [limed] = await listFieldEvents();
    return [fields.map(({ name, soil }) => [name, soil]), fields.find(({ id }) => id === limed!.fieldId)?.name];
  };
  expect(await onBoth(read)).toEqual([
    [
      ['Far', null],
      ['Over the lane', null],
      ['Top', 'Peaty'],
    ],
    'Top',
  ]);
});
