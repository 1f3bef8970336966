import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { readText } from '@/lib/device/files';
import { shared, sheet } from '@/lib/device/share.node';
import { save, select } from '@/lib/store/db';
import { applyMilkFromPull, saveMilk } from '@/lib/store/money/milk';
import Milk from '@/routes/milk';
import { press, router } from './setup';

freshFarm();
beforeEach(() => vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-17T09:00:00Z') }));
afterEach(() => {
  vi.useRealTimers();
  sheet.files = true;
});

const says = (text: string | RegExp) => screen.findByText(text);
const november = { buyer: 'Teme Dairies', periodTo: '2026-11-30', paidOn: '2026-12-15', litres: 90000, gross: 34650 };

/** Presses a row until that counts as long. */
async function hold(name: RegExp) {
  const row = await screen.findByRole('button', { name });
  const before = asked.length;
  fireEvent.mouseDown(row);
  await waitFor(() => expect(asked.length).toBeGreaterThan(before));
  fireEvent.mouseUp(row);
}

test('a farm without statements is told so, and that adding one brings the price', async () => {
  render(<Milk />);
  await says("None yet. Add last month's and the milk price a litre shows here.");
  await says('No milk statements or milk income in this period. Add the statements through Upload.');
  expect(screen.queryByText('Press and hold a month to delete it.')).toBeNull();
  await press('Add a milk statement');
  expect(router.push).toHaveBeenCalledWith('/new/upload');
});

test('what couldn’t be read is never said to be none', async () => {
  await saveMilk(november);
  await save((db) => db.run('ALTER TABLE milk RENAME TO gone'));
  render(<Milk />);
  await waitFor(() => expect(screen.getAllByText('This didn’t load')).toHaveLength(2)); // the pack, and the list
  expect(screen.queryByText(/None yet|No milk statements/)).toBeNull();
});

test('statements off e-mails wait to be checked, with what was read of them', async () => {
  const mail = { confirmed: 0, createdAt: '2026-12-16T08:00:00.000Z' };
  await applyMilkFromPull({
    milk: [
      { ...mail, ...november, id: 'full' },
      { ...mail, id: 'bare' },
    ],
  });
  render(<Milk />);
  await says('To check · 2');
  await says('Milk statement · December 2026');
  await says('Read off an email');
  await says('Teme Dairies · November 2026');
  await says('90,000 litres · £34,650 · 38.50p a litre');
  await says(/^None yet\./);
  fireEvent.click(screen.getAllByRole('button', { name: 'Check and add to the books' })[1]!);
  expect(router.push).toHaveBeenCalledWith({ pathname: '/new/money-in', params: { milkId: 'full' } });
});

test('the spreadsheet is of the period that was chosen last', async () => {
  await saveMilk(november);
  await saveMilk({ ...november, periodTo: '2026-09-30', gross: 27000 });
  render(<Milk />);
  await says('£61,650'); // the last twelve months' margin over feed
  await press('Last 3 months');
  await press('November');
  await expect.poll(() => screen.queryAllByText('£34,650')).toHaveLength(2); // the period's, and the month's in the list
  await press('Spreadsheet');
  const title = 'Dairy costings 2026-11-01 to 2026-11-30';
  await waitFor(() => expect(shared.at(-1)).toMatchObject({ title }));
  expect(await readText(shared.at(-1)!.address!)).toMatch(/^\uFEFF"Dairy costings"[^]*"Milk value £","34650"/);
  sheet.files = false;
  await press('Spreadsheet');
  await waitFor(() => expect(asked.at(-1)).toMatchObject({ title: "Couldn't make it" }));
});

test('a long press deletes a statement with its money, and tells when that fails', async () => {
  await saveMilk({ ...november, butterfat: 4.1, scc: 180 });
  render(<Milk />);
  await says('Teme Dairies · 90,000 L · fat 4.1% · SCC 180');
  await save((db) => db.run("CREATE TRIGGER full BEFORE DELETE ON milk BEGIN SELECT RAISE(ABORT, 'full'); END"));
  answers.push('Delete');
  await hold(/^November 2026/);
  await waitFor(() => expect(asked.at(-1)).toMatchObject({ title: "Didn't save" }));
  expect(asked.at(-2)).toMatchObject({
    title: 'Delete November 2026?',
    message: 'It comes off the books too, on every phone on the farm.',
  });
  await save((db) => db.run('DROP TRIGGER full'));
  answers.push('Delete');
  await hold(/^November 2026/);
  await says(/^None yet\./);
  expect(await select(undefined, 'SELECT id FROM money_in')).toEqual([]);
});
