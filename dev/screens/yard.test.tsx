import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { renameTable } from '@/dev/renameTable';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { addDays, todayHere, todayIso } from '@/lib/base/days';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { collect } from '@/lib/records/fallenStock';
import { addMachineJob, listMachineJobs } from '@/lib/store/health/machines';
import { addTbTest, listTbTests } from '@/lib/store/health/tb';
import { listVisitors } from '@/lib/store/health/visitors';
import { getAnimal, recordDeath } from '@/lib/store/herd/animals';
import { markGone } from '@/lib/store/herd/herdImport';
import { fallenStock } from '@/lib/store/herd/reports';
import Herd from '@/routes/herd';
import Machines from '@/routes/machines';
import Disposal from '@/routes/new/disposal';
import MachineJob from '@/routes/new/machine-job';
import TbTest from '@/routes/new/tb-test';
import Visitor from '@/routes/new/visitor';
import { params, pick, press, router, type } from './setup';

freshFarm();

const today = todayIso();
const died = (animalId: string, ago: number) => recordDeath({ animalId, date: addDays(today, -ago) });
const collectors = async () => (await fallenStock()).map(({ animalTag, collector }) => `${animalTag} ${collector}`);
const SAVE_DISPOSAL = 'Save — into the fallen stock record';

test('of a TB test some cattle are ticked by a part of their tags; one of the whole herd keeps no ticks', async () => {
  await keepAnimals(
    ...Array.from({ length: 75 }, (_, i) => ({ tag: `UK 1000${10 + i}` })),
    { tag: 'UK 200001' },
    { tag: 'UK 100099', species: 'sheep' },
    { tag: 'UK 100098' },
  );
  await markGone([(await getAnimal('77'))!], 'moved_off', today);
  render(<TbTest />);
  await press('Some of them');
  await press('Save the test');
  expect(asked.at(-1)?.title).toBe('Which ones?');
  await screen.findByText('16 more — type part of a tag to find them.');
  await type('Find a tag', 'uk1 000');
  await screen.findByText('15 more — type part of a tag to find them.');
  await type('Find a tag', '0012');
  await pick(/100012/);
  await type('Find a tag', '2000');
  await pick(/200001/);
  await screen.findByText('2 ticked');
  await press('Reactors');
  await screen.findByText(/^Only a clear test counts/);
  await type('Note (optional)', '  ');
  await press('Save the test');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  await press('The whole herd');
  await press('All clear');
  await screen.findByText(/^Reactors in the TB test of .* until the whole herd tests clear\.$/);
  await press('Reactors');
  await press('Save the test');
  await expect.poll(() => router.back.mock.calls).toHaveLength(2);
  const saved = (await listTbTests()).map(({ kind, animalIds, result, note, testedOn }) =>
    [kind, animalIds, result, note, testedOn].join(),
  );
  expect(saved.sort()).toEqual([`herd,,reactors,,${todayHere()}`, `some,["2","75"],reactors,,${todayHere()}`]);
});

test('a TB test recorded by mistake is deleted where the last one shows, also an earlier one of a farm without cattle', async () => {
  const [first, last] = [addDays(todayHere(), -9), addDays(todayHere(), -2)];
  await addTbTest({ testedOn: first, kind: 'herd', result: 'reactors' });
  await addTbTest({ testedOn: last, kind: 'some', animalIds: ['a', 'b'], result: 'clear' });
  Object.assign(params, { type: 'beef', view: 'health', list: 'tb' });
  render(<Herd />);
  await screen.findByText('2 animals · all clear');
  answers.push('Delete');
  await press(/The whole herd · reactors/);
  await expect.poll(async () => (await listTbTests()).map(({ testedOn }) => testedOn)).toEqual([last]);
  await expect.poll(() => screen.queryByText('The whole herd · reactors')).toBeNull();
});

test('the carcase that has waited longest is picked; only old cattle are marked for a BSE test', async () => {
  const old = addDays(today, -3000);
  await keepAnimals({ dob: old }, { dob: old, species: 'sheep' }, { dob: addDays(today, -300) });
  for (const id of ['0', '1', '2']) await died(id, 5 - Number(id));
  render(<Disposal />);
  const rows = await screen.findAllByRole('checkbox');
  expect(rows.map((row) => [row.textContent, row.getAttribute('aria-checked')])).toEqual([
    [`UK2Died ${addDays(today, -3)}`, 'false'],
    [`UK1Died ${addDays(today, -4)}`, 'false'],
    [`UK0Died ${addDays(today, -5)} · over 48 months, needs BSE sampling`, 'true'],
  ]);
  await type('Collector', ' ');
  await press(SAVE_DISPOSAL);
  expect(asked.at(-1)?.title).toBe('Who took it?');
  await type('Collector', ' Ann ');
  await press(SAVE_DISPOSAL);
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  expect(await collectors()).toEqual(['UK2 null', 'UK1 null', 'UK0 Ann']);
});

test('a carcase that another phone gives its collector meanwhile keeps it, and no other gets this one’s', async () => {
  await keepAnimals({}, {});
  await died('0', 2);
  await died('1', 1);
  render(<Disposal />);
  await type('Collector', 'Ann');
  const reportId = (await fallenStock()).at(-1)!.reportId;
  expect(await wholeOrNot(() => collect({ reportId, collector: 'Bob' }))).toBe(true);
  await expect.poll(() => screen.getAllByRole('checkbox')).toHaveLength(1);
  for (const answer of ['Recorded already', 'Which one?']) {
    await press(SAVE_DISPOSAL);
    await expect.poll(() => asked.at(-1)?.title).toBe(answer);
  }
  expect(await collectors()).toEqual(['UK1 null', 'UK0 Bob']);
  expect(router.back).not.toHaveBeenCalled();
});

test('deaths that couldn’t be read aren’t said to have their paperwork', async () => {
  await keepAnimals({});
  await died('0', 2);
  await renameTable('reports', 'lost');
  render(<Disposal />);
  await screen.findByText('This didn’t load');
  expect(screen.queryByText('Every carcass has its paperwork.')).toBeNull();
  await renameTable('lost', 'reports');
  await press('Try again');
  await screen.findByRole('checkbox', { name: /UK0/ });
});

test('a service is overdue from the day that it is due', async () => {
  for (const [machine, ahead] of Object.entries({ Quad: 0, Loader: 1 }))
    await addMachineJob({ machine, job: 'Oil', doneOn: today, nextDue: addDays(today, ahead) });
  await addMachineJob({ machine: 'Trailer', job: 'Tyres', doneOn: today });
  render(<Machines />);
  await screen.findByText(`Overdue — was due ${today}`);
  await screen.findByText(`Next due ${addDays(today, 1)}`);
  expect(screen.getAllByText(/due \d/)).toHaveLength(2);
});

test('a visitor needs a name and a service its machine; both are kept without the spaces around them', async () => {
  render(<Visitor />);
  await type('Who', ' ');
  await press('Into the visitor book');
  expect(asked.at(-1)?.title).toBe('One thing needed');
  await type('Who', ' Sam Reed ');
  await type('Why (optional)', ' ');
  await type('Vehicle reg (optional)', 'vx21 abc');
  await press('Into the visitor book');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  expect(await listVisitors()).toMatchObject([
    { name: 'Sam Reed', reason: null, vehicle: 'vx21 abc', visitedOn: todayHere() },
  ]);

  render(<MachineJob />);
  await type('Machine', 'Quad ');
  await type('What was done', ' ');
  await press('Save the record');
  expect(asked.at(-1)?.title).toBe('Two things needed');
  await type('What was done', 'Oil');
  await press('Save the record');
  await expect.poll(() => router.back.mock.calls).toHaveLength(2);
  expect(await listMachineJobs()).toMatchObject([{ machine: 'Quad', job: 'Oil', doneOn: todayHere(), nextDue: null }]);
});
