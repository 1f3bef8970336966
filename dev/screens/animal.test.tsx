import { fireEvent, render, screen, within } from '@testing-library/react';
import { expect, onTestFinished, test } from 'vitest';
import { born, keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { todayIso } from '@/lib/base/days';
import { setPack } from '@/lib/base/regions';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { getAnimal, listAnimals, recordDeath, recordMovement, setBreed } from '@/lib/store/herd/animals';
import AnimalDetail from '@/routes/animal/[id]';
import { asksToLeave, params, press, router, type } from './setup';

freshFarm();

const [COW, WRONG, RIGHT] = ['UK341234100017', 'UK341234300114', 'UK341234300121'];
const open = async (id: string) => {
  params.id = id;
  render(<AnimalDetail />);
  await press('Something wrong here?');
};
const pickSex = async (sex: string) => {
  const sexes = within(await screen.findByRole('group', { name: 'Female or male?' }));
  fireEvent.click(sexes.getByRole('button', { name: sex }));
};
const typedTag = async () => (await screen.findByLabelText<HTMLInputElement>('Its tag')).value;

test('what is being put right outlasts a sync and a shut line, and outdoes nothing that another phone changed', async () => {
  await keepAnimals({ tag: COW, sex: 'female', dob: '2020-03-01' });
  const { id } = await born(WRONG, { sex: 'male', dob: '2026-10-05', damTag: WRONG.replace('14', '15') });
  await open(id);
  await screen.findByText('If BCMS has it wrong too, tell them.');
  expect(asksToLeave()).toBe(false);
  await type('Its tag', RIGHT);
  await type('Its mother’s tag', '0017');
  await screen.findByRole('button', { name: 'Mother UK 341234 100017' });
  await setBreed(id, 'LIM'); // on another phone
  await screen.findByText('Breed: LIM');
  await press('Something wrong here?');
  expect(asksToLeave()).toBe(true);
  await press('Something wrong here?');
  expect(await typedTag()).toBe(RIGHT);
  await recordDeath({ animalId: id, date: todayIso() });
  await screen.findByText('Status: dead');
  await press('Put it right');
  await screen.findByText('Dam: UK 341234 100017');
  expect(await getAnimal(id)).toMatchObject({ tag: RIGHT, sex: 'male', breed: 'LIM', status: 'dead' });
  expect(asksToLeave()).toBe(false);
});

test('a tag that another calf has is cleared first, and asked for again', async () => {
  await born(RIGHT);
  const { id } = await born(WRONG);
  await open(id);
  await type('Its tag', RIGHT);
  await press('Put it right');
  await expect.poll(() => asked.pop()?.message).toContain('clear this one’s first');
  await type('Its tag', '');
  await press('Put it right');
  await screen.findByText('Needs its tag');
  await press('Mark passport applied');
  await expect.poll(() => asked.pop()?.title).toBe('Its tag first');
  await type('Tag number', WRONG);
  await press('Save the tag');
  await expect.poll(() => screen.queryByText('Needs its tag')).toBeNull();
  await press('Mark passport applied');
  await expect.poll(async () => (await getAnimal(id))?.passportAppliedAt).toBe(todayIso());
});

test('a calf’s sex is put right; one that never was is taken off', async () => {
  const { id } = await born('', { damTag: COW, sex: 'male' });
  await open(id);
  await pickSex('Female');
  await press('Put it right');
  await screen.findByText('Kind: heifer');
  await press('Something wrong here?');
  answers.push('Take it off');
  await press('There’s no such calf');
  await expect.poll(() => router.back.mock.calls.length).toBe(1);
  expect(await listAnimals()).toEqual([]);
});

test.each([
  ['cattle', 'GB-NIR', 'NIFAIS', 'heifer'],
  ['sheep', 'GB-ENG', 'LIS', null],
] as const)('of %s in %s the register named is %s', async (species, region, register, femaleType) => {
  setPack(region);
  onTestFinished(() => setPack('GB-ENG'));
  const { id } = await born(WRONG, { species, sex: 'male' });
  await open(id);
  await screen.findByText(`If ${register} has it wrong too, tell them.`);
  await pickSex('Female');
  await press('Put it right');
  await expect.poll(() => getAnimal(id)).toMatchObject({ sex: 'female', femaleType });
});

test('a move on by mistake is taken back, and the next press takes nothing else back', async () => {
  await keepAnimals({ tag: COW });
  const move = (direction: 'on' | 'off', date: string) =>
    recordMovement({ animalId: '0', direction, place: 'Hexham', date });
  await move('off', '2026-10-01');
  await move('on', '2026-10-20');
  await open('0');
  answers.push('Take it back');
  await press('It never came');
  await screen.findByText('Status: moved off');
  expect(screen.queryByRole('button', { name: 'It never left' })).toBeNull();
  await press('Something wrong here?');
  await screen.findByRole('button', { name: 'It never left' });
  expect(screen.queryByRole('button', { name: 'Put it right' })).toBeNull(); // a list brought her
});
