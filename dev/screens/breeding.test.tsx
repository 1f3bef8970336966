import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { asked } from '@/lib/device/dialogBox.node';
import { recordMovement } from '@/lib/store/herd/animals';
import { breedingFor } from '@/lib/store/herd/breeding';
import Breeding from '@/routes/new/breeding';
import { next, params, press, router } from './setup';

freshFarm();

test('a cow that has left the farm meanwhile is not said to be saved', async () => {
  await keepAnimals({ sex: 'female', dob: '2020-05-01' });
  Object.assign(params, { animal: '0', kind: 'heat' });
  render(<Breeding />);
  await next(3);
  await screen.findByText('UK0');
  await recordMovement({ animalId: '0', direction: 'off', place: 'Hawes', date: '2026-10-05' });
  await expect.poll(() => screen.queryByText('UK0')).toBeNull();
  await press('Save');
  await expect.poll(() => asked).toMatchObject([{ title: 'Which cows?', message: 'Pick the cows it was.' }]);
  expect([router.back.mock.calls, await breedingFor('0')]).toEqual([[], []]);
});
