import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { todayHere } from '@/lib/base/days';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { save } from '@/lib/store/db';
import { addCropInput, cropInputs, deleteCropInput, getCropInput, updateCropInput } from '@/lib/store/land/cropInputs';
import CropInputScreen from '@/routes/new/crop-input';
import { next, params, press, router, type } from './setup';

freshFarm();
const says = (text: string | RegExp) => screen.findByText(text);

const seed = {
  kind: 'seed',
  product: 'Cawdor',
  crop: 'Oats',
  treatment: 'Untreated',
  purchasedAt: '2026-09-01T08:00:00.000Z', // no day was read off its bill, so it has the moment when it was written
} as const;

test('a spray opened by its kind is recorded with the digits of its MAPP number, and what is missing is named', async () => {
  params.kind = 'spray';
  render(<CropInputScreen />);
  await says('What’s the spray called?');
  await press('Next');
  await says('Put its name in.');
  await type('Name', ' Thistlex ');
  await next();
  await type('MAPP number', 'MAPP 12345');
  await next(2);
  await says('12345');
  expect(screen.getAllByText('Not said')).toHaveLength(2); // how much, and who from
  await press('Save — into the record');
  await expect.poll(() => router.back.mock.calls.length).toBe(1);
  expect(await cropInputs()).toMatchObject([
    { kind: 'spray', product: 'Thistlex', mapp: '12345', quantity: null, source: 'hand', purchasedAt: todayHere() },
  ]);
});

test('“Untreated” and the dressing box are one answer', async () => {
  params.kind = 'seed';
  render(<CropInputScreen />);
  await type('Name', 'Cawdor');
  await next();
  await press('Untreated');
  const box = await screen.findByLabelText<HTMLInputElement>('Seed dressing, if it has one');
  expect(box.value).toBe('Untreated');
  await press('Untreated');
  expect(box.value).toBe('');
});

test('a change leaves what another phone has put right meanwhile, and a seed that becomes a spray loses its crop', async () => {
  params.edit = await addCropInput(seed);
  await save((db) => db.run('UPDATE crop_inputs SET confirmed = 0'));
  render(<CropInputScreen />);
  await says('Check it off the bill');
  await updateCropInput(params.edit, { ...seed, supplier: 'Marches Seeds' });
  for (let step = 0; step < 4; step++) await press('Back');
  await press('Spray');
  await next(4);
  await press('Save the change');
  await expect.poll(() => router.back.mock.calls.length).toBe(1);
  expect(await getCropInput(params.edit)).toMatchObject({
    kind: 'spray',
    supplier: 'Marches Seeds',
    crop: null,
    treatment: null,
    purchasedAt: '2026-09-01',
    confirmed: 1,
  });
});

test('an input that another phone took off the record is said to be gone, and not saved anew', async () => {
  params.edit = await addCropInput(seed);
  const { unmount } = render(<CropInputScreen />);
  await says('Check and save');
  await deleteCropInput(params.edit);
  await press('Save the change');
  await expect.poll(() => asked.at(-1)?.title).toBe('It’s gone');
  expect(router.back).not.toHaveBeenCalled();
  expect(await cropInputs()).toEqual([]);
  unmount();
  render(<CropInputScreen />);
  await says(/^It’s gone/);
});

test('an input comes off the record once that was confirmed', async () => {
  params.edit = await addCropInput(seed);
  render(<CropInputScreen />);
  answers.push('Keep it', 'Take it off');
  await press('Take it off the record');
  expect(await cropInputs()).toHaveLength(1);
  await press('Take it off the record');
  await expect.poll(() => router.back.mock.calls.length).toBe(1);
  expect(asked.at(-1)).toMatchObject({ title: 'Take Cawdor off the record?' });
  expect(await cropInputs()).toEqual([]);
});
