import { expect, test } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { save } from '@/lib/store/db';
import { addMedicineDisposal, addMedicinePurchase } from '@/lib/store/health/medicines';
import { recordTreatment, type TreatmentEntry } from '@/lib/store/health/treatments';
import { addVisitor } from '@/lib/store/health/visitors';
import { recordDeath } from '@/lib/store/herd/animals';
import { openReport, recordDisposal } from '@/lib/store/herd/reports';
import { addCropInput } from '@/lib/store/land/cropInputs';
import { addReceipt, setReceiptPhotoUrl } from '@/lib/store/money/receipts';
import { recordEntries, type RecordEntry } from './entries';
import type { RecordKind } from './kinds';

freshFarm();

/** What a line says, column by column: "!" is a gap, and what warns ends in one. */
const said = ({ fields }: RecordEntry) =>
  fields().map(({ value, missing, warn }) => value + (missing || warn ? '!' : ''));
const saidBy = async (kind: RecordKind) => (await recordEntries(kind)).map(said);

const treat = (given: Partial<TreatmentEntry>) =>
  recordTreatment({
    animals: [],
    product: 'Levamisole',
    batch: 'B1',
    dose: '5 ml',
    treatedAt: '2027-03-05',
    withdrawalDays: 20,
    administeredBy: 'Ann',
    reason: 'Worms',
    ...given,
  });
const animals = (...tags: string[]) => tags.map((tag) => ({ id: tag, tag }));
const sheep = (...tags: string[]) => ({ species: 'sheep' as const, animals: animals(...tags) });

test('tagged sheep given the same are one line; cattle, groups and another dose stand by themselves', async () => {
  await treat(sheep('S1', 'S2', 'S3'));
  await treat({ ...sheep('S4'), dose: '6 ml' });
  await treat({ animals: animals('C1', 'C2') });
  for (const group of ['Ewes', 'Ewes'])
    await treat({ species: 'sheep', flockDose: { group, count: 40 }, withdrawalDays: 0 });
  const entries = await recordEntries('administration');
  const lines = entries.map((entry) => [entry.title, ...said(entry).slice(1, 3)]).sort();
  const mob = ['40 ewes — Levamisole', 'Sheep: 40 ewes', '40'];
  expect(lines).toEqual([
    ['3 sheep — Levamisole', expect.stringMatching(/^Sheep: S\d, S\d, S\d$/), '3'],
    mob,
    mob,
    ['C1 — Levamisole', 'Cattle: C1', '1'],
    ['C2 — Levamisole', 'Cattle: C2', '1'],
    ['S4 — Levamisole', 'Sheep: S4', '1'],
  ]);
});

test.each<[Partial<TreatmentEntry>, string[]]>([
  [{}, ['05/03/27', 'Cattle: C1', '1', 'Levamisole', 'B1', '5 ml', '', '20', '', '26/03/27', 'Ann', 'Worms']],
  [
    { startedAt: '2027-03-03', withdrawalDays: 0, withdrawalMilkDays: 0, dose: ' ', reason: null },
    ['03/03/27 – 05/03/27', 'Cattle: C1', '1', 'Levamisole', 'B1', '!', '0', '0', '05/03/27', '05/03/27', 'Ann', '!'],
  ],
  [
    { startedAt: '2027-03-05', batch: '', administeredBy: null },
    ['05/03/27', 'Cattle: C1', '1', 'Levamisole', '!', '5 ml', '', '20', '', '26/03/27', '!', 'Worms'],
  ],
])('a cow treated with %o', async (given, line) => {
  await treat({ animals: animals('C1'), ...given });
  expect(await saidBy('administration')).toEqual([line]);
});

test('only cattle of 48 months need a BSE test, and only for cattle must the age be known', async () => {
  await keepAnimals(
    { tag: 'old cow', dob: '2023-03-05' },
    { tag: 'heifer', dob: '2023-03-06' },
    { tag: 'cow' },
    { tag: 'old ewe', species: 'sheep', dob: '2019-03-01' },
    { tag: 'ewe', species: 'sheep' },
  );
  for (const animalId of ['0', '1', '2', '3', '4']) await recordDeath({ animalId, date: '2027-03-05' });
  const gone = { animalId: 'gone', kind: 'death', happenedAt: '2027-03-01' } as const;
  await save((db) => openReport(db, { ...gone, animalTag: 'UK010844200002' }));
  const [{ id: reportId } = { id: '' }] = (await recordEntries('fallen')).filter(({ title }) => title === 'old cow');
  await recordDisposal({ reportId, collector: 'Knackerman', consignmentNo: 'C7', collectedAt: '2027-03-06' });
  const lines = await saidBy('fallen');
  expect(lines[0]).toHaveLength(6);
  expect(Object.fromEntries(lines.map(([, tag, over, ...collected]) => [tag, [over, ...collected]]))).toEqual({
    'old cow': ['YES — BSE sampling!', 'Knackerman', 'C7', '06/03/27'],
    heifer: ['No', '!', '!', '!'],
    cow: ['!', '!', '!', '!'],
    'old ewe': ['No', '!', '!', '!'],
    ewe: ['No', '!', '!', '!'],
    UK010844200002: ['No', '!', '!', '!'],
  });
});

test('feed and fuel receipts are the tickets', async () => {
  const photographed = await addReceipt({ supplier: 'Mill', spentAt: '2027-03-03', category: 'feed', total: 1240 });
  await setReceiptPhotoUrl(photographed, 'receipts/1.jpg');
  await addReceipt({ supplier: 'Garage', spentAt: '2027-03-02', category: 'fuel' });
  await addReceipt({ supplier: 'Vet', spentAt: '2027-03-01', category: 'vet' });
  expect(await saidBy('tickets')).toEqual([
    ['03/03/27', 'Mill', 'Feed', '£1240.00', 'Yes'],
    ['02/03/27', 'Garage', 'Fuel', '', ''],
  ]);
});

test('a visit and a ticket show their gaps', async () => {
  await addVisitor({ name: ' ', visitedOn: '2027-03-01', vehicle: 'VX21 ABC' });
  await addReceipt({ supplier: '', spentAt: 'soon', category: 'fuel' });
  expect(await saidBy('visitors')).toEqual([['01/03/27', '!', '', 'VX21 ABC']]);
  expect(await saidBy('tickets')).toEqual([['!', '!', 'Fuel', '', '']]);
});

test('what was bought and got rid of shows its gaps', async () => {
  const bought = { purchasedAt: '2027-03-01', product: ' Wheat ' };
  await addMedicinePurchase({ ...bought, expiry: 'March', bottleNo: '2' });
  await addMedicineDisposal({ product: 'Drench', disposedAt: '2027-03-01', batch: 'B1', bottleNo: '2' });
  await addMedicineDisposal({ product: 'Drench', disposedAt: 'soon' });
  const id = await addCropInput({ ...bought, kind: 'seed', supplier: 'Mill', crop: 'Wheat' });
  await addCropInput({ ...bought, kind: 'fertiliser', analysis: '20-10-10' });
  await addCropInput({ ...bought, kind: 'spray', quantity: '5 l' });
  expect(await saidBy('purchase')).toEqual([['Wheat', '01/03/27', '!', '!', '!', '!', '2']]);
  expect(await saidBy('disposal')).toEqual([
    ['Drench', '!', '!', '!', '!'],
    ['Drench', 'B1 · bottle 2', '01/03/27', '!', '!'],
  ]);
  expect(await recordEntries('seed')).toMatchObject([{ id, title: 'Wheat' }]);
  expect(await saidBy('seed')).toEqual([['01/03/27', 'Wheat', '!', '!', '!', '!', 'Mill']]);
  expect(await saidBy('fertiliser')).toEqual([['01/03/27', '20-10-10', '!', '!', '']]);
  expect(await saidBy('spray')).toEqual([['01/03/27', '!', '', '5 l', '', '!']]);
});
