/*
 * Saves the details of a calving and reads them back as the calf's events, newest first, then
 * tries the same for an id that is not on the register.
 */
import { expect, test } from 'vitest';
import { born } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { animalEvents } from '@/lib/store/herd/events';
import { NO_DETAILS, saveCalfDetails } from './calfDetails';

freshFarm();

test('weight and notes of a calving are one save', async () => {
  const calf = await born();
  await wholeOrNot(() => saveCalfDetails(calf.id, { ...NO_DETAILS, calving: 'Vet', weight: '38,5' }, '2025-03-01'));
  expect((await animalEvents(calf.id)).map(({ details }) => details)).toEqual([
    'Calving: vet',
    'Weighed — 38.5kg',
    'Born — dam ',
  ]);
});

test('nothing is put down of a calf that isn’t there', async () => {
  // The calving has to be filled in: with NO_DETAILS alone the function returns before it looks
  // for the animal, and nothing would be thrown.
  await expect(saveCalfDetails('gone', { ...NO_DETAILS, calving: 'Vet' })).rejects.toThrow('No such calf');
  expect(await animalEvents('gone')).toEqual([]);
});
