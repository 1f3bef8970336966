import { act, cleanup, render, screen } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { addDays, todayIso } from '@/lib/base/days';
import { setPack } from '@/lib/base/regions';
import { shortDay } from '@/lib/base/when';
import { clipboard } from '@/lib/device/clipboard.node';
import { asked } from '@/lib/device/dialogBox.node';
import { readText } from '@/lib/device/files';
import { shared } from '@/lib/device/share.node';
import { shareCtsFile } from '@/lib/herd/filing/toFile';
import { recordDeath, recordMovement } from '@/lib/store/herd/animals';
import { passportsToReturn, reportsDue, setFilingManagedByUs } from '@/lib/store/herd/reports';
import AnimalDetail from '@/routes/animal/[id]';
import ToFile from '@/routes/to-file';
import { params, press } from './setup';

freshFarm();
const today = todayIso();
const ago = (days: number) => addDays(today, -days);
const [FIRST, SECOND, THIRD] = ['UK349217100001', 'UK349217200002', 'UK349217300003'];

const sold = (animalId: string, date = today) => recordMovement({ animalId, direction: 'off', place: 'Hawes', date });
afterEach(() => setPack('GB-ENG'));
const owed = async () => (await reportsDue()).map(({ animalTag }) => animalTag);
const says = (text: string | RegExp) => screen.findByText(text);

test('a farm that owes nothing is told so, also once a dead sheep and an untagged calf are written down', async () => {
  await keepAnimals({ species: 'sheep', tag: 'UK010844200001' }, { tag: '', damTag: FIRST });
  for (const animalId of ['0', '1']) await recordDeath({ animalId, date: today });
  render(<ToFile />);
  await says('Nothing owed to BCMS.');
  expect(screen.queryAllByRole('button')).toEqual([]);

  cleanup();
  params.id = '1';
  render(<AnimalDetail />);
  await says('Status: dead');
  expect(screen.queryByText(/passport/i)).toBeNull();
});

test('the file that left one out is marked as filed without it, also by a farmer who comes back later', async () => {
  await keepAnimals({ tag: FIRST }, { tag: '', damTag: FIRST }, { tag: SECOND }, { tag: THIRD });
  await sold('0', ago(4));
  await sold('1', ago(5));
  await sold('2');
  const { unmount } = render(<ToFile />);
  await says('2 are already past the deadline. Late is still better than never.');
  await says('a day overdue');
  await says('3 to file');
  await press('Make the upload file — 3');
  await screen.findByRole('button', { name: 'Mark all 2 as filed' });
  await expect
    .poll(() => asked.at(-1))
    .toMatchObject({
      title: 'Some left out',
      message: '2 in the file. 1 left out — they need a full UK eartag before BCMS will take them.',
    });
  const { address, title } = shared.at(-1)!;
  expect([address, title]).toEqual([expect.stringMatching(/\/documents\/TVL-\d{4}-\d{4}\.csv$/), 'Send to CTS Online']);
  expect(await readText(address!)).toContain(`,H,BEM,2,`);
  expect(await owed()).toHaveLength(3); // the file is only made
  unmount();

  await sold('3'); // told of after the file was made
  render(<ToFile />);
  await says('4 to file');
  await press('Mark all 2 as filed');
  await says('2 to file');
  await press('Mark all 2 as filed'); // the others, told over the phone
  await says('Nothing owed to BCMS.');
  expect(await owed()).toEqual([]);
});

test('without a full tag there is no file', async () => {
  await keepAnimals({ tag: '' });
  await sold('0');
  const files = shared.length;
  render(<ToFile />);
  await press('Make the upload file — 1');
  await expect.poll(() => asked.at(-1)?.title).toBe('Nothing to put in the file');
  expect(shared).toHaveLength(files);
  expect(screen.queryByRole('button', { name: /^Mark all/ })).toBeNull();
});

test('a death is reported and its passport posted apart, each copied on its own', async () => {
  await keepAnimals({ tag: FIRST });
  await recordDeath({ animalId: '0', date: today });
  await setFilingManagedByUs(true);
  render(<ToFile />);
  await says('Tavrel files these for you ✓');
  await screen.findAllByText(`Died ${shortDay(today)}`);
  await press('Copy');
  await screen.findByRole('button', { name: 'Copied' });
  expect(clipboard.text).toBe(`${FIRST}  ·  Died  ·  ${today}`);
  await press('Copy the address');
  await expect.poll(() => clipboard.text).toBe('BCMS, Curwen Road, Workington, Cumbria, CA14 2DD');
  await screen.findByRole('button', { name: 'Copy' });
  await screen.findByRole('button', { name: 'Copy the address' }); // again, in a moment
  await press("I've filed this");
  await says('Nothing owed to BCMS.');
  expect(await passportsToReturn()).toHaveLength(1);
  await press("I've posted it");
  await expect.poll(passportsToReturn).toEqual([]);
});

test('a farm that isn’t with BCMS gets its own register’s name and days, and nothing of BCMS', async () => {
  await keepAnimals({ tag: FIRST }, { tag: SECOND });
  await setFilingManagedByUs(true);
  render(<ToFile />);
  await says('Nothing owed to BCMS.');
  act(() => setPack('GB-NIR')); // in the settings, while this screen lies beneath them
  await sold('0', ago(4));
  await recordDeath({ animalId: '1', date: today });
  await says(/^Movements must reach NIFAIS within 7 days, deaths within 7\. /);
  const buttons = () => screen.getAllByRole('button').map(({ textContent }) => textContent);
  const each = ['Copy', "I've filed this", 'Recorded by mistake? ›'];
  expect(buttons()).toEqual(['Copy all', ...each, ...each, 'Mark all 2 as filed']);
  expect(screen.queryByText(/BCMS|CTS|passport|overdue/i)).toBeNull();

  act(() => setPack('GB-SCT'));
  await says('Passports to post back');
  expect(buttons()).toEqual(["I've posted it", 'Copy all', ...each, ...each, 'Mark all 2 as filed']);
  expect(screen.queryByText(/BCMS|CTS/)).toBeNull();
  await press('Mark all 2 as filed');
  await says('Nothing owed to ScotEID.');
});

test('the last file is kept whole or not', async () => {
  await keepAnimals({ tag: FIRST });
  await sold('0');
  const due = await reportsDue();
  await wholeOrNot(() => shareCtsFile(due));
});
