import { act, render, screen, within } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import { loadYearEnd, NO_FARM, packYears, saveYearEnd, type YearEndAnswers } from '@/lib/books/yearEnd/yearEndPack';
import { asked } from '@/lib/device/dialogBox.node';
import { printed } from '@/lib/device/printer.node';
import { shared } from '@/lib/device/share.node';
import { Refused } from '@/lib/link/failures';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { setBusinessProfile } from '@/lib/store/money/business';
import { addReceipt } from '@/lib/store/money/receipts';
import YearEndScreen from '@/routes/year-end';
import { press, type } from './setup';

freshFarm();
const host = freshHost();
beforeEach(() => void asked.splice(0));

const SHED = 'Worth, all together';
const BEFORE = "All stock a year before (from last year's accounts)";
const shed = () => screen.findByLabelText<HTMLInputElement>(SHED);
const saveButton = () => press('Save and work it out');
const said = () => asked.at(-1);

/** Opens the pack of a farm that spent £100 in the last full year. */
async function openPack() {
  const [year, before] = await packYears();
  await addReceipt({ supplier: 'Lugg Valley', total: 100, vat: 0, spentAt: year!.to });
  await setBusinessProfile({ type: 'sole' });
  await createFarmBackup('Hill Farm');
  render(<YearEndScreen />);
  await shed();
  return { year: year!, before: before! };
}

test('the figures follow the answers, and go to the accountant with them', async () => {
  const { year } = await openPack();
  await screen.findByText('−£100.00');
  await type('Account', 'Current');
  await type(SHED, '£1,500');
  await type(BEFORE, '1 200');
  await saveButton();
  await screen.findByText('Saved. Taxable profit: £200.00');
  screen.getByText(/^−£100.00 in the books, plus £300.00 change in stock, less £0.00 on machines and kit. To 5 Apr/);
  expect(screen.getByLabelText<HTMLInputElement>('Account').value).toBe('Current'); // it has no balance yet
  expect((await shed()).value).toBe('1500');

  await type('Balance', '-50');
  await press('Ask Tovo to read it');
  await screen.findByText(/^• Are all bills in/);
  await press('Save or send the PDF');
  await expect.poll(() => shared.at(-1)?.title).toMatch(`Year-end pack to ${year.to} `);
  await press('Print it');
  await expect.poll(() => printed.at(-1)).toContain('−£50.00');
});

test('what is no number stops the sending', async () => {
  const { year } = await openPack();
  await type(SHED, '15oo');
  await saveButton();
  await expect
    .poll(said)
    .toMatchObject({ title: "Didn't save", message: expect.stringContaining(`“${SHED}”: “15oo”`) });
  expect((await loadYearEnd(year.from, year.to)).answers.stockOnHand).toBeNull();
});

test.each([
  ['reply lost', 'Saved. Taxable profit: −£100.00'],
  ['lost', "Didn't save"],
  ['error', "Didn't save"],
  ['page', "Didn't save"],
  ['all lost', 'No answer came back'],
] as const)('a save whose answer doesn’t come: %s', async (fault, told) => {
  await openPack();
  await type(SHED, '1500');
  let signal = true;
  host.fault = (_, action) => {
    if (fault !== 'all lost') return action === 'save' ? fault : undefined;
    return (signal &&= action !== 'save') ? undefined : 'lost';
  };
  await saveButton();
  if (told.startsWith('Saved')) await screen.findByText(told);
  else await expect.poll(said).toMatchObject({ title: told });
  expect((await shed()).value).toBe('1500');
});

test('where a machine on the way gave up waiting, the save may still arrive', async () => {
  await openPack();
  await type(SHED, '1500');
  host.answers['/api/yearend'] = (body, usual) => {
    if ((body as { action: string }).action === 'save') throw new Refused(504);
    return usual();
  };
  await saveButton();
  await expect.poll(said).toMatchObject({ title: 'No answer came back' });
});

test('what was typed meanwhile stays, and an answer reaches only its own year', async () => {
  const { year, before } = await openPack();
  await type(SHED, '1500');
  const held = holdAnswer(host, 'save');
  await saveButton();
  await held.asked;
  await type(BEFORE, '900');
  await press(before.label);
  await expect.poll(async () => (await shed()).value).toBe('');
  screen.getByText(new RegExp(`^£0.00 in the books, .* To ${'5 Apr'}`));
  await act(async () => held.answer());
  await expect.poll(said).toMatchObject({ title: 'Saved', message: `${year.label}: Your answers are saved.` });
  screen.getByText(/^£0.00 in the books/);
  expect((await shed()).value).toBe('');
  await press(year.label);
  await screen.findByText(/^−£100.00 in the books/);
  expect([(await shed()).value, screen.getByLabelText<HTMLInputElement>(BEFORE).value]).toEqual(['1500', '900']);
});

test('what two phones save of a year is kept of both', async () => {
  const { year } = await openPack();
  const { answers } = await loadYearEnd(year.from, year.to);
  const bank = [{ name: 'Current', balance: 250 }];
  await saveYearEnd(year.from, year.to, { ...(answers as YearEndAnswers), bank, stockOnHand: 900 });
  await type(SHED, '1500');
  await saveButton();
  await screen.findByText(/^Saved/);
  expect(screen.getByLabelText<HTMLInputElement>('Balance').value).toBe('250');
  expect((await loadYearEnd(year.from, year.to)).answers).toMatchObject({ bank, stockOnHand: 1500 });
});

test('without signal the page says why, and what may be missing from its figures', async () => {
  await createFarmBackup('Hill Farm');
  host.fault = () => 'lost';
  render(<YearEndScreen />);
  const alert = await screen.findByRole('alert');
  within(alert).getByText('Needs signal. Your answers are still on this screen.');
  host.fault = (_, action) => (action === 'push' ? 'lost' : undefined);
  await press('Try again');
  await screen.findByText(/newest records may be missing/);
});

test('a phone without a farm gets a sentence, and no noughts', async () => {
  render(<YearEndScreen />);
  await screen.findByText(NO_FARM);
  expect(screen.queryByText(/in the books/)).toBeNull();
});
