import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { born, keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { addDays, todayIso } from '@/lib/base/days';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { opened } from '@/lib/device/links.node';
import { animalsHere, recordDeath, recordMovement } from '@/lib/store/herd/animals';
import { setFlockGroup } from '@/lib/store/herd/flock';
import { markReported } from '@/lib/store/herd/reports';
import AnimalDetail from '@/routes/animal/[id]';
import Death from '@/routes/new/death';
import RecordView from '@/routes/record-view';
import { next, params, pick, press, router, type } from './setup';

freshFarm();

test('several deaths are asked about first, and the collector can be rung', async () => {
  await keepAnimals({ tag: 'UK1', createdAt: '2026-05-01' }, { tag: 'UK2', createdAt: '2026-05-02' });
  render(<Death />);
  await press('Type the number or scan the passport');
  await screen.findByText('Type the last few numbers, or scan the passport.');
  await next();
  await screen.findByText('Pick which animal.');
  await type('Type the tag number', 'uk');
  await pick('UK1');
  await pick('UK2');
  await next(2);
  await screen.findByText('UK2, UK1');
  await type('Their phone number', '01632 960-001');
  answers.push('Go back', 'Record 2', 'Ring now');
  await press('Save — 2 deaths');
  expect(await screen.findByRole('button', { name: 'Save — 2 deaths' })).toBeTruthy();
  expect(await animalsHere()).toHaveLength(2);
  await press('Save — 2 deaths');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  expect(opened).toEqual(['tel:01632960001']);
  expect(asked.at(-1)).toMatchObject({
    title: 'Ring the collector?',
    message: 'They need collecting within 7 days. 01632 960-001',
  });
  expect(await animalsHere()).toEqual([]);
});

test('one death needs no question, and without a number nobody is rung', async () => {
  await born('UK1');
  render(<Death />);
  await press('Type the number or scan the passport');
  await type('Type the tag number', '1');
  await pick('UK1');
  await next(2);
  await press('Save — done');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
});

test('a death before the day of birth is asked about, and can be recorded: it may be that day which is wrong', async () => {
  await born('UK1', { dob: addDays(todayIso(), 1) });
  render(<Death />);
  await press('Type the number or scan the passport');
  await type('Type the tag number', '1');
  await pick('UK1');
  await next(2);
  answers.push('Go back', 'The date is right');
  await press('Save — done');
  await expect.poll(() => asked.at(-1)?.message).toMatch(/^UK1 was only born on /);
  expect(await animalsHere()).toHaveLength(1);
  await press('Save — done');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  expect(await animalsHere()).toEqual([]);
});

test('of twins that have no tag yet, kind and day of birth say which one died', async () => {
  const twin = { damTag: 'UK341234100017', dob: '2026-10-05' };
  await born('', { ...twin, sex: 'female' });
  await born('', { ...twin, sex: 'male' });
  render(<Death />);
  await press('Type the number or scan the passport');
  await type('Type the tag number', '0017');
  await screen.findByRole('checkbox', { name: /heifer · born 5 Oct 2026/ });
  await pick(/male · born 5 Oct 2026/);
  await next(2);
  await screen.findByText('Untagged calf — dam UK341234100017 (male, born 5 Oct 2026)');
});

test('an animal that another phone has moved off meanwhile isn’t said to have died', async () => {
  const cow = await born('UK1');
  render(<Death />);
  await press('Type the number or scan the passport');
  await type('Type the tag number', '1');
  await pick('UK1');
  await next(2);
  await recordMovement({ animalId: cow.id, direction: 'off', place: 'Hawes', date: '2026-01-01' });
  await press('Save — done');
  await expect.poll(() => asked.at(-1)?.title).toBe('Off the farm already');
  await press('Save — done');
  await screen.findByText('Pick which animal.');
  expect(router.back).not.toHaveBeenCalled();
});

test('sheep that are counted by head are taken off elsewhere, and who has no others is told at once', async () => {
  const counted = "Sheep that you count by head aren't listed here: take them off under Movement.";
  await setFlockGroup('Breeding ewes', 120);
  render(<Death />);
  await screen.findByText(counted);
  expect(screen.queryByRole('button', { name: 'Use the EID wand' })).toBeNull();
  screen.getByText(/^Keep the collector's paper/);
  await born('UK1');
  await press('Use the EID wand');
  await screen.findByText(counted);
});

test('the record of fallen stock says whose collector’s paper the farmer has to keep', async () => {
  params.kind = 'fallen';
  const { unmount } = render(<RecordView />);
  await screen.findAllByText('Nothing recorded yet.');
  expect(screen.queryByText(/collector's paper/)).toBeNull();
  unmount();
  await setFlockGroup('Breeding ewes', 120);
  render(<RecordView />);
  await screen.findByText(/collector's paper/);
});

test('a passport is spoken of where the animal that died leaves one', async () => {
  await born('UK1', { dob: todayIso() });
  await born('UK2', { dob: '2020-03-01' });
  render(<Death />);
  await press('Type the number or scan the passport');
  await type('Type the tag number', 'uk');
  await pick('UK1');
  await next(2);
  await screen.findByText('Kept for next time. After you save, one tap rings them.');
  expect(screen.queryByText(/passport/i)).toBeNull();
  await press('Back');
  await press('Back');
  await press('Type the number or scan the passport');
  await type('Type the tag number', '2');
  await pick('UK2');
  await next(2);
  await screen.findByText(/^The passport still goes back to BCMS by you/);
});

test('the page of an animal that was called dead by mistake takes that back, once it was asked about', async () => {
  const cow = await born('UK1', { dob: '2020-05-01' });
  await recordDeath({ animalId: cow.id, date: '2026-10-05' });
  await markReported(`${cow.id}-death`);
  params.id = cow.id;
  render(<AnimalDetail />);
  answers.push('Keep it');
  await press('Something wrong here?');
  await press('It isn’t dead');
  await expect.poll(() => asked.at(-1)?.title).toBe('It isn’t dead?');
  await screen.findByText('Status: dead');
  answers.push('Take it back', 'Ring BCMS');
  await press('It isn’t dead');
  await screen.findByText('Status: on farm');
  await expect.poll(() => opened).toContain('tel:03450501234');
  expect(screen.queryByText('Died on farm')).toBeNull();
  expect(screen.queryByRole('button', { name: 'It isn’t dead' })).toBeNull();
});
