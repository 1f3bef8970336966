import { render, screen } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { born, keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { inCache, writeText } from '@/lib/device/files';
import { picks } from '@/lib/device/pickFile.node';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { write } from '@/lib/store/db';
import { animalsHere, getAnimal, recordDeath, setTag } from '@/lib/store/herd/animals';
import { animalEvents } from '@/lib/store/herd/events';
import { importAnimals, markGone } from '@/lib/store/herd/herdImport';
import { takeBack } from '@/lib/store/herd/takeBack';
import ImportHerd from '@/routes/import-herd';
import { params, press, router, type } from './setup';

freshFarm();
const host = freshHost();
beforeEach(() => void asked.splice(0));

const known = { dob: '2020-05-01', createdAt: '2020-05-02', passportAppliedAt: '2020-05-10' };
const keep = (count: number) => keepAnimals(...Array.from({ length: count }, () => known));
const fileOf = (...tags: string[]) =>
  ['1,H,CHD,,x', ...tags.map((tag) => `1,A,0,${tag},,,,,,,`), `1,T,${tags.length}`].join('\n');
const here = async () => (await animalsHere()).map(({ tag }) => tag).sort();

async function chooseFile(text: string) {
  const address = inCache('herd.csv');
  await writeText(address, text);
  picks.push({ name: 'herd.csv', address });
  await press('Choose herd file');
}

test('cattle that a herd file lacks are marked only after a question, all or none, and not over another phone’s word', async () => {
  await keep(9);
  render(<ImportHerd />);
  await chooseFile(' \n');
  await expect.poll(() => asked.pop()).toMatchObject({ title: 'Empty file', message: 'herd.csv has nothing in it.' });
  await chooseFile(fileOf('UK0'));
  await screen.findByText('8 on your register are not on this export');
  await screen.findByText('…and 2 more.');
  await screen.findByText('Nothing new to add');

  answers.push('Go back');
  await press('They died');
  await expect
    .poll(() => asked.pop())
    .toMatchObject({
      title: 'Mark 8 as died?',
      message: 'They come off your register, dated today. This list names 1 of your 9 cattle.',
    });
  await write((db) => db.run('ALTER TABLE events RENAME TO lost'));
  answers.push('Mark 8');
  await press('They went off');
  await expect.poll(() => asked.pop()).toMatchObject({ title: "Didn't save" });
  expect(await here()).toHaveLength(9);
  await write((db) => db.run('ALTER TABLE lost RENAME TO events'));

  await recordDeath({ animalId: '3', date: '2025-01-01' });
  answers.push('Mark 8');
  await press('They went off');
  await expect.poll(() => asked.at(-1)).toMatchObject({ message: '7 marked as moved off.' });
  expect(await here()).toEqual(['UK0']);
  expect(await animalEvents('3')).toHaveLength(1);
  await press('Done');
  expect(router.back).toHaveBeenCalledTimes(1);
});

test('this morning’s list is read at once where the address says so, and what it has more is added', async () => {
  await keep(1);
  await createFarmBackup('Hill Farm');
  host.answers.bcmsHerd = { csv: fileOf('UK0', 'UK5', 'UK6', 'UK7') };
  params.bcms = '1';
  render(<ImportHerd />);
  await screen.findByText("BCMS's own list of your holding, fetched this morning — 4 cattle.");
  await importAnimals([{ tag: 'UK6' }]); // on another phone
  await press('Add 3 to the register');
  await expect
    .poll(() => asked)
    .toMatchObject([{ title: 'Herd imported', message: '2 animals added, 1 already on the register.' }]);
  expect(router.back).toHaveBeenCalledTimes(1);
  expect(await here()).toEqual(['UK0', 'UK5', 'UK6', 'UK7']);
});

test('cattle that came back on the register aren’t offered as gone: BCMS is to put its list right', async () => {
  await keep(3);
  await markGone([(await getAnimal('1'))!], 'moved_off', '2025-01-01');
  await takeBack({ id: '1', status: 'moved_off' });
  render(<ImportHerd />);
  await chooseFile(fileOf('UK0', 'UK2'));
  await screen.findByText('BCMS has 1 of yours down as gone');
  screen.getByText('UK1');
  screen.getByRole('button', { name: 'Ring BCMS — 0345 050 1234' });
  expect(screen.queryByText(/not on this export/)).toBeNull();
});

test('an animal that the file has under another tag is named with both, and leads to where that is put right', async () => {
  const birth = { damTag: 'UK341234100017', dob: '2020-05-01' };
  const { id } = await born('', birth);
  render(<ImportHerd />);
  const row = `1,A,0,UK341234300114,,F,01/05/2020,${birth.damTag},,,`;
  await chooseFile(['1,H,CHD,,x', row, '1,T,1'].join('\n'));
  await screen.findByText('1 has another tag on this export');
  screen.getByText('Nothing new to add');
  await press(/^Untagged calf — dam UK341234100017.*On the export: UK 341234 300114$/);
  expect(router.push).toHaveBeenCalledWith({ pathname: '/animal/[id]', params: { id } });
  await setTag(id, 'UK341234300114');
  await screen.findByRole('button', { name: /^UK.*300114.*Now the same as on the export$/ });
});

test('a pasted list needs signal, and the screen that was left hears nothing of it', async () => {
  const { unmount } = render(<ImportHerd />);
  await press('Read the list');
  await expect.poll(() => asked.pop()).toMatchObject({ title: 'Nothing to read' });
  await type('Your herd list', 'UK 349217 100001');
  host.fault = (path) => (path === '/api/herd-import' ? 'lost' : undefined);
  await press('Read the list');
  await expect.poll(() => asked.pop()).toMatchObject({ title: 'No signal' });
  let arrived = () => {};
  const waiting = new Promise<void>((resolve) => (arrived = resolve));
  host.fault = (path) => (path === '/api/herd-import' ? (arrived(), 'never') : undefined);
  await press('Read the list');
  await waiting;
  await screen.findByRole('button', { name: 'Tovo is reading…' });
  unmount();
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(asked).toEqual([]);
});
