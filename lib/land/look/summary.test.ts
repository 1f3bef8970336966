import { beforeEach, expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { addDays } from '@/lib/base/days';
import { write } from '@/lib/store/db';
import { listGroups } from '@/lib/store/herd/stockGroups';
import { addFieldEvent } from '@/lib/store/land/fieldEvents';
import { saveJob } from '@/lib/store/land/fieldJobs';
import { deleteField, saveField } from '@/lib/store/land/fields';
import { moveGroup } from '@/lib/store/land/grazing';
import { polygonOf } from '@/lib/store/land/outlines';
import { setMeta } from '@/lib/store/meta';
import { addBill } from '@/lib/store/money/bills';
import { setBillPaid } from '@/lib/store/money/payments';
import { landForTovo } from './summary';

const TODAY = '2027-03-02';

freshFarm();
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${TODAY}T12:00:00Z`) });
  return () => vi.useRealTimers();
});

/** 68 metres from west to east, 111 from south to north. */
const geometry = JSON.stringify(
  polygonOf([
    [-2, 52],
    [-1.999, 52],
    [-1.999, 52.001],
    [-2, 52.001],
  ]),
);

const moved = async (label: string, toFieldId: string | null, on: string) => {
  const group = (await listGroups()).find((one) => one.label === label)!;
  await moveGroup({ group, toFieldId, on });
};

test('a farm with nothing on the map has no summary; one with a shed has one without fields', async () => {
  expect(await landForTovo()).toBeNull();
  await saveField({ name: 'Shed', kind: 'building', buildingType: 'workshop' });
  const { explained, ...summary } = (await landForTovo())!;
  expect(explained.split(/\. (?=\w)/)).toHaveLength(11);
  expect(summary).toEqual({
    fields: [],
    stock: [],
    records: [],
    buildings: [{ name: 'Shed', what: 'Workshop / machinery', holds: null, fullPct: null, housedNow: [], hazards: [] }],
    slurry: null,
    contractorJobs: [],
    weather: null,
  });
});

test('a field is told with its measures, the way each side faces, its rest, its crops and its greenness', async () => {
  const given = { landUse: 'grazing', crop: 'Grass', hazards: '["Pylon"]', gateLat: 52, gateLng: -2 } as const;
  const { id } = await saveField({ name: 'top', geometry, ...given });
  await saveField({ name: 'Bare', areaHa: 10 });
  await keepAnimals({ groupName: 'Finishers' });
  await moved('Finishers', id, '2027-01-10');
  await moved('Finishers', null, '2027-01-31');
  const harvest = { fieldId: id, kind: 'harvest', happenedOn: '2026-08-01', crop: 'Oats' } as const;
  await addFieldEvent({ ...harvest, amount: 2.5, amountUnit: 't/acre' });
  const pass = (ndvi: number, day: string, suspect = false) => ({ ndvi, taken: `${day}T11:00:00Z`, suspect });
  const readings = [pass(0.3, '2027-02-27', true), pass(0.7, '2027-02-22'), pass(0.64, '2027-02-12')];
  await setMeta('space:fieldGreen', { fetchedAt: `${TODAY}T00:00:00Z`, fields: { [id]: readings }, passes: [] });
  const nvz = { key: 'en.nvz', label: 'Nitrate vulnerable zone', source: 'Defra' };
  await setMeta('land:facts', { fetchedAt: TODAY, fields: { [id]: { layers: [nvz] } } });

  const [bare, top] = (await landForTovo())!.fields;
  expect(top).toEqual({
    name: 'top',
    areaAc: 1.9,
    areaHa: 0.76,
    use: 'Grazing',
    crop: 'Grass',
    soil: null,
    holding: null,
    rpaParcel: null,
    notes: null,
    stockOutUntil: null,
    hazards: ['Pylon'],
    gateMarked: true,
    status: 'Rested 30 days (it wants about 21 now) — ready',
    restedDays: 30,
    wantsRestDays: 21,
    boundaryM: 359,
    sides: [
      { faces: 'south', metres: 68 },
      { faces: 'east', metres: 111 },
      { faces: 'north', metres: 68 },
      { faces: 'west', metres: 111 },
    ],
    greenness: { ndvi: 0.7, taken: '2027-02-22', changePct: 9, since: '2027-02-12', hazyPassIgnored: '2027-02-27' },
    crops: [{ year: 2026, crop: 'Oats', variety: null, planned: false, tHa: 6.2, yield: '2.5 t/acre' }],
    onThisField: ['Nitrate vulnerable zone (Defra)'],
  });
  expect(bare).toMatchObject({ areaAc: 24.7, areaHa: 10, boundaryM: null, sides: [], greenness: null, crops: [] });
});

test('stock is told with where it is and could go, and the slurry that it makes with the room for it', async () => {
  const shed = await saveField({ name: 'Shed', kind: 'building', buildingType: 'cattle_shed', capacity: 1200 });
  const store = { kind: 'building', buildingType: 'slurry_store', capacity: 100, fillPct: 25 } as const;
  const slurryStore = await saveField({ name: 'Store', ...store });
  const rested = await saveField({ name: 'Rested' });
  const gone = await saveField({ name: 'Gone' });
  await keepAnimals(
    ...Array.from({ length: 20 }, (_, i) => ({ id: `f${i}`, groupName: 'Finishers' })),
    { id: 'b', groupName: 'Breeding' },
    { id: 'c', groupName: 'Calf' },
  );
  await moved('Breeding', rested.id, '2026-12-01');
  await moved('Breeding', gone.id, '2027-01-01');
  await moved('Finishers', shed.id, '2026-11-01');
  await deleteField(gone.id);

  const { stock, buildings, slurry } = (await landForTovo())!;
  const suggestedNext = 'Rested (Rested 60 days (it wants about 21 now) — ready)';
  expect(stock).toEqual([
    { group: 'Breeding', kind: 'cattle', head: 1, where: '(deleted)', since: '2027-01-01', suggestedNext },
    { group: 'Finishers', kind: 'cattle', head: 20, where: 'Shed', since: '2026-11-01', suggestedNext },
    { group: 'Calf', kind: 'cattle', head: 1, where: 'not on the map', since: null, suggestedNext },
  ]);
  expect(buildings).toMatchObject([
    { name: 'Shed', what: 'Cattle shed', holds: '1,200 head', fullPct: null, housedNow: ['Finishers 20'] },
    { name: 'Store', what: 'Slurry store', holds: '100 m³', fullPct: 25, housedNow: [] },
  ]);
  expect(slurry).toEqual({
    stores: 1,
    capacityM3: 100,
    freeM3: 75,
    housedCattleMakeM3AMonth: 16,
    monthsOfRoom: 4.7,
    nvzNeedsMonths: 5,
  });
  await saveField({ id: slurryStore.id, fillPct: 100 });
  expect((await landForTovo())!.slurry).toMatchObject({ freeM3: 0, monthsOfRoom: 0 });
});

test('the records of two years go in, but no plans, and no more than 300', async () => {
  const { id: fieldId } = await saveField({ name: 'Top' });
  const spray = { fieldId, kind: 'spray', happenedOn: addDays(TODAY, -730) } as const;
  await addFieldEvent({ ...spray, product: 'Killer', details: '{"rate":"2 l/ha","operator":"Tom","reason":{}}' });
  await addFieldEvent({ ...spray, happenedOn: addDays(TODAY, -731) });
  await addFieldEvent({ fieldId, kind: 'planned', happenedOn: '2027-01-01', crop: 'Oats' });
  await addFieldEvent({ fieldId: 'gone', kind: 'lime', happenedOn: TODAY, amount: 3, amountUnit: 't', note: 'Wet' });
  const low = await saveField({ name: 'Low' });
  await addFieldEvent({ fieldId: low.id, kind: 'cut', happenedOn: addDays(TODAY, -1) });
  await deleteField(low.id);
  const records = async () => JSON.parse(JSON.stringify((await landForTovo())!.records));
  expect(await records()).toEqual([
    { field: '(deleted)', what: 'Lime', on: TODAY, amount: '3 t', note: 'Wet' },
    { field: 'Low', what: 'Cut', on: addDays(TODAY, -1) },
    { field: 'Top', what: 'Sprayed', on: addDays(TODAY, -730), product: 'Killer', rate: '2 l/ha', who: 'Tom' },
  ]);
  await write(async (db) => {
    for (let n = 0; n < 300; n++) await addFieldEvent({ fieldId, kind: 'note', happenedOn: '2027-02-01' }, db);
  });
  expect((await records()).slice(-2)).toEqual(Array(2).fill({ field: 'Top', what: 'Note', on: '2027-02-01' }));
});

test('a contractor’s job is told with what he said and what he was paid', async () => {
  const billId = await addBill({ payee: 'Bob', dueDate: '2027-04-01', amount: 120.5 });
  await setBillPaid(billId, true);
  const contact = { contractorName: 'Bob', contractorPhone: null, contractorEmail: null, shareToken: null };
  const job = { fieldIds: '["gone"]', task: 'hedge', dueFrom: null, dueTo: null, sentVia: null, ...contact } as const;
  const details = JSON.stringify({ billId, price: '£40 an hour' });
  await saveJob({ ...job, id: 'a', ref: 'J-0001', details, sentAt: '2027-02-01T09:00:00Z', createdAt: '2027-02-01' });
  await saveJob({ ...job, id: 'b', ref: 'J-0002', details: null, sentAt: null });
  await write((db) =>
    db.run("INSERT INTO job_replies (id, jobId, status, at) VALUES ('r', 'a', 'done', '2027-02-03')"),
  );
  const told = { job: 'Hedge cutting', fields: ['(deleted)'], contractor: 'Bob' };
  expect((await landForTovo())!.contractorJobs).toEqual([
    { ref: 'J-0002', ...told, sent: 'not sent', contractorSays: null, agreed: null, billed: null },
    {
      ref: 'J-0001',
      ...told,
      sent: '2027-02-01',
      contractorSays: 'Done',
      agreed: '£40 an hour',
      billed: '£120.5 (paid)',
    },
  ]);
});

test('the weather that the phone has kept is told, with the blight that potatoes may get', async () => {
  vi.setSystemTime('2027-06-02T12:00Z');
  const { id: fieldId } = await saveField({ name: 'Top' });
  const ground = {
    soil: { temp6: 11.5, moistureWord: 'wet' },
    water: { rain7: 20, et07: 14, balance7: 6 },
    hutton: ['2027-06-04'],
  };
  const days = Array.from({ length: 7 }, (_, i) => ({ t: `2027-06-0${i + 2}T00:00:00Z`, max: 18 }));
  const hours = [{ t: '2027-06-02T12:00:00Z', temp: 15 }];
  await setMeta('weather', { fetchedAt: '2027-06-02T09:00:00Z', place: 'Here', hours, days, rain48: 3, ground });
  const weather = async () => (await landForTovo())!.weather!;
  expect(await weather()).toMatchObject({
    place: 'Here',
    asOf: '2027-06-02T09:00:00Z',
    rainSoFar: '3 mm in the last 2 days',
    alerts: [],
    ground: {
      lines: ['Soil 11.5°C at 6 cm this week · wet', 'Last 7 days: 20 mm rain, 14 mm evaporated'],
      soilTemp6cmWeek: 11.5,
      soilTrend: null,
      rainMinusEvaporation7d: 6,
      tsum: null,
      blightWeatherDays: ['2027-06-04'],
      note: 'modelled, not measured',
    },
  });
  expect((await weather()).nextDays).toEqual(
    [2, 3, 4, 5, 6, 7].map((day) => ({ day: `2027-06-0${day}`, max: 18, min: null, rainChance: null })),
  );
  await addFieldEvent({ fieldId, kind: 'sown', happenedOn: '2027-04-01', crop: 'Potatoes' });
  expect((await weather()).alerts).toEqual([expect.stringMatching(/^Blight weather coming · Fri 4 — Two warm/)]);
});
