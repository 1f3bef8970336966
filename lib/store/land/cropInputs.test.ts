import { expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import {
  addCropInput,
  addInputsFrom,
  applyCropInputsFromPull,
  cropInputs,
  getCropInput,
  inputLine,
  inputsForBill,
  inputsWaiting,
  updateCropInput,
} from './cropInputs';

freshFarm();

const everything = {
  product: ' Thing ',
  purchasedAt: '2026-03-01',
  quantity: '  ',
  batch: 'ab1 ',
  crop: 'Barley',
  variety: 'Laureate',
  treatment: 'Dressed',
  analysis: '20-10-10',
  mapp: 'MAPP 12 345',
  actives: 'Stuff',
};

test.each([
  ['seed', { crop: 'Barley', variety: 'Laureate', treatment: 'Dressed', analysis: null, mapp: null, actives: null }],
  ['fertiliser', { crop: null, variety: null, treatment: null, analysis: '20-10-10', mapp: null, actives: null }],
  ['spray', { crop: null, variety: null, treatment: null, analysis: null, mapp: '12345', actives: 'Stuff' }],
] as const)('a %s keeps the details that belong to it', async (kind, details) => {
  const id = await addCropInput({ ...everything, kind });
  expect(await getCropInput(id)).toMatchObject({
    product: 'Thing',
    quantity: null,
    batch: 'AB1',
    confirmed: 1,
    ...details,
  });
});

test('the lines of a bill that are crop inputs are recorded in one save', async () => {
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  await addInputsFrom([{ kind: 'muck', product: 'Muck' }], { purchasedAt: '2026-03-01', source: 'receipt' });
  expect(notice).not.toHaveBeenCalled();
  const lines = [
    { kind: 'spray', product: 'Killer', mapp: 'none' },
    { kind: 'muck', product: 'Muck' },
    { kind: 'seed', product: ' ' },
    { kind: 'seed', product: 'Barley' },
  ];
  await addInputsFrom(lines, { supplier: 'Ridge', purchasedAt: '2026-03-01', billId: 'bill', source: 'bill' });
  expect(notice).toHaveBeenCalledTimes(1);
  expect(await inputsForBill('bill')).toMatchObject([
    { product: 'Killer', supplier: 'Ridge', source: 'bill', mapp: null, confirmed: 1 },
    { product: 'Barley' },
  ]);
});

test('inputs from the service host wait until they are checked', async () => {
  const row = { kind: 'seed', product: 'Barley', createdAt: '2026-02-01T00:00:00.000Z', billId: 'bill', confirmed: 0 };
  await applyCropInputsFromPull({ crop_inputs: [{ ...row, id: 'a' }, { ...row, id: 'b', product: '' }, null, row] });
  await applyCropInputsFromPull({ crop_inputs: 'none' });
  expect(await cropInputs()).toEqual([]);
  expect(await inputsWaiting()).toEqual({ seed: 1, fertiliser: 0, spray: 0 });
  expect(await inputsForBill('bill')).toMatchObject([{ id: 'a', purchasedAt: row.createdAt }]);
  await updateCropInput('a', { ...everything, kind: 'spray' });
  expect(await cropInputs('seed')).toEqual([]);
  expect(await cropInputs('spray')).toMatchObject([{ id: 'a', billId: 'bill' }]);
  expect(await inputsWaiting()).toEqual({ seed: 0, fertiliser: 0, spray: 0 });
});

const nothing = { quantity: null, batch: null, variety: null, treatment: null, analysis: null, mapp: null };
test.each([
  [{ kind: 'seed', ...nothing }, 'no lot number on it'],
  [{ kind: 'seed', ...nothing, variety: 'Laureate', batch: 'A1', quantity: '2 t' }, 'Laureate · lot A1 · 2 t'],
  [{ kind: 'fertiliser', ...nothing, batch: 'A1' }, 'no analysis on it · batch A1'],
  [{ kind: 'spray', ...nothing, quantity: '5 l' }, 'no MAPP number on it · 5 l'],
  [{ kind: 'spray', ...nothing, mapp: '12345' }, 'MAPP 12345'],
] as const)('%o reads "%s"', (input, line) => expect(inputLine(input)).toBe(line));
