import { fireEvent, render, screen } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { answerYearEnd, closeBooks, soleTraderAtHmrc } from '@/dev/atHmrc';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import { itsaFilingsOf } from '@/dev/host/hmrc/itsaFilings';
import { asked } from '@/lib/device/dialogBox.node';
import { getFarmCode } from '@/lib/link/call';
import { Refused } from '@/lib/link/failures';
import { addMoneyIn } from '@/lib/store/money/moneyIn';
import { addReceipt } from '@/lib/store/money/receipts';
import IncomeTax from '@/routes/income-tax';
import IncomeTaxYear from '@/routes/income-tax-year';
import { params, pick, press, type } from './setup';

freshFarm();
const host = freshHost();
beforeEach(() => {
  asked.length = 0;
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-06-28T09:00Z') });
  return () => vi.useRealTimers();
});

const says = (text: string | RegExp) => screen.findByText(text);
const title = () => asked.at(-1)?.title;
const filed = async (what: string) =>
  itsaFilingsOf(host, (await getFarmCode())!).filter((filing) => filing.what.startsWith(what));

const YEAR = '2025-26';
const LAST_ROW = /^April 2025 to April 2026/;
const FIRST_ROW = /^April to July 2026/;

/** Sells cattle: £19,400 after the market's fees in the last tax year, and £2,910 in this one. */
async function sellCattle() {
  const beasts = { payer: 'Market', category: 'livestockSales' };
  await addMoneyIn({ ...beasts, gross: 20_000, deductions: 600, receivedOn: '2025-09-10' });
  await addMoneyIn({ ...beasts, gross: 3000, deductions: 90, receivedOn: '2026-05-10' });
  await soleTraderAtHmrc();
}

test('a quarter opens to its figures, and goes', async () => {
  await sellCattle();
  render(<IncomeTax />);
  await press(FIRST_ROW);
  await says('£2,910.00');
  await says('Cost of goods');
  await says('−£90.00');
  await press('Send to HMRC');
  await expect.poll(title).toBe('Sent to HMRC');
  expect(asked.at(-1)!.message).toBe('Your update to 5 Jul 2026 has gone.');
  await says('Sent 28 Jun 2026');
  expect(screen.queryByText('£2,910.00')).toBeNull();
  expect(await filed('update')).toHaveLength(1);
});

test.each([
  ['the answer was lost', 'reply lost', 1],
  ['the request was lost', 'lost', 0],
  ['a hotel’s page came back', 'page', 0],
  ['the service host failed', 'error', 0],
] as const)('%s: the farmer is told how the update stands', async (_, fault, arrived) => {
  await sellCattle();
  render(<IncomeTax />);
  await press(LAST_ROW);
  host.fault = (path, action) => (action === 'itsaSubmit' ? fault : undefined);
  await press('Send to HMRC');
  await expect.poll(title).toBe(arrived ? 'Sent to HMRC' : 'Not sent');
  expect(await filed('update')).toHaveLength(arrived);
  host.fault = () => undefined;
  if (!arrived) await press('Send to HMRC');
  await says('Sent 28 Jun 2026');
  expect(await filed('update')).toHaveLength(1);
});

test('as long as nobody knows whether an update has gone, nothing can be sent', async () => {
  await sellCattle();
  render(<IncomeTax />);
  await press(LAST_ROW);
  await says('£19,400.00');
  let signal = true;
  host.fault = (path, action) => {
    if (action === 'itsaSubmit') signal = false;
    return action === 'itsaSubmit' ? 'reply lost' : signal ? undefined : 'lost';
  };
  await press('Send to HMRC');
  await expect.poll(title).toBe('It may have gone');
  await expect.poll(() => screen.queryAllByRole('button', { name: /Send|update|2026/ })).toEqual([]);
  host.fault = () => undefined;
  await press('Try again');
  await says('Sent 28 Jun 2026');

  // One that HMRC had before doesn't tell whether the new one came.
  await press(LAST_ROW);
  host.fault = (path, action) => (action === 'itsaSubmit' ? 'lost' : undefined);
  await press('Send again with these figures');
  await expect.poll(() => asked).toHaveLength(2);
  expect(title()).toBe('It may have gone');
  await expect.poll(() => screen.queryByRole('button', { name: /^Send/ })).toBeNull();
});

test('where an update has gone and the signal with it, it isn’t offered again', async () => {
  await sellCattle();
  render(<IncomeTax />);
  await press(LAST_ROW);
  await says('£19,400.00');
  let signal = true;
  host.fault = (path, action) => {
    const is = signal;
    signal &&= action !== 'itsaSubmit';
    return is ? undefined : 'lost';
  };
  await press('Send to HMRC');
  await says(/^HMRC has what you sent/);
  expect(title()).toBe('Sent to HMRC');
  expect(screen.queryByRole('button', { name: /Send|2026/ })).toBeNull();
});

test('an answer for a quarter that was left changes nothing on the one that stands open', async () => {
  await sellCattle();
  render(<IncomeTax />);
  const draft = holdAnswer(host, 'itsaDraft');
  await press(LAST_ROW);
  await draft.asked;
  await press(FIRST_ROW);
  await says('£2,910.00');
  draft.answer();
  await press(LAST_ROW);
  await says('£19,400.00');

  const update = holdAnswer(host, 'itsaSubmit');
  await press('Send to HMRC');
  await update.asked;
  await press(FIRST_ROW);
  await says('£2,910.00');
  update.answer();
  await expect.poll(title).toBe('Sent to HMRC');
  await says('Sent 28 Jun 2026');
  await says('£2,910.00');
});

test('figures that lack this phone’s newest records say so', async () => {
  await sellCattle();
  render(<IncomeTax />);
  host.answers.pull = new Refused(500);
  await press(FIRST_ROW);
  await says(/^This phone's newest records may be missing/);
});

/** Opens the year's end, with all sent that follows from the books; or also what only the farmer knows. */
async function openYearEnd(isAnswered = false) {
  await sellCattle();
  await closeBooks(YEAR, '2026-04-05');
  if (isAnswered) await answerYearEnd(YEAR);
  params.taxYear = YEAR;
  return render(<IncomeTaxYear />);
}

const LOSSES = 'Farm losses from earlier years not used yet';
const box = async (label: string) => ((await screen.findByLabelText(label)) as HTMLInputElement).value;
/** Presses one of several buttons of that name. */
const pressAt = async (place: number, name: string) =>
  fireEvent.click((await screen.findAllByRole('button', { name })).at(place)!);

test('a year’s end takes in this phone’s newest records, or says that they may be missing', async () => {
  (await openYearEnd(true)).unmount();
  await addReceipt({ supplier: 'Border Feeds', category: 'feed', total: 5000, spentAt: '2025-10-01' });
  host.fault = (path, action) => (action === 'push' ? 'lost' : undefined); // too much for a weak signal
  const weak = render(<IncomeTaxYear />);
  await says(/^This phone's newest records may be missing/);
  weak.unmount();
  host.fault = () => undefined;
  render(<IncomeTaxYear />);
  await says(/^Your books or year-end pack have changed/);
  expect(screen.queryByText(/newest records/)).toBeNull();
});

test('typed losses stay while another step goes, and only an amount is sent', async () => {
  await openYearEnd();
  await type(LOSSES, '2,5');
  await press('Only the farm');
  await says('Still to do: losses, tax refunded or set off.');
  expect(await box(LOSSES)).toBe('2,5');
  await pressAt(0, 'Send to HMRC');
  await expect.poll(() => asked.at(-1)?.message).toMatch(`“${LOSSES}” has to be an amount`);
  expect(await filed('losses')).toEqual([]);
  await type(LOSSES, '£1,250');
  await pressAt(0, 'Send to HMRC');
  await says('Still to do: tax refunded or set off.');
  expect(await box(LOSSES)).toBe('1250');
  expect((await filed('losses')).map(({ body }) => JSON.parse(body))).toEqual([{ thisYear: 0, broughtForward: 1250 }]);

  // What is changed afterwards has to go before the tax is worked out.
  await type(LOSSES, '1300');
  await press('Send to HMRC');
  await says('Still to do: send your losses again.');
});

test('a tax that was being worked out while a step went isn’t shown', async () => {
  await openYearEnd(true);
  const calculation = holdAnswer(host, 'itsaCalc');
  await press('Work out the tax');
  await calculation.asked;
  await press('Added on HMRC online');
  await expect.poll(() => filed('otherIncome')).toHaveLength(2);
  calculation.answer();
  await expect.poll(() => screen.queryByText('HMRC are working it out…')).toBeNull();
  expect(screen.queryByText('Total to pay')).toBeNull();
  const workOut = await screen.findByRole('button', { name: 'Work out the tax' });
  await expect.poll(() => workOut.ariaDisabled).not.toBe('true'); // the step's own answer is still to come
  await press('Work out the tax');
  await says('Total to pay');
});

test('figures that come after the tick are declared anew', async () => {
  await openYearEnd(true);
  await press('Work out the tax');
  await says('Total to pay');
  const calculation = holdAnswer(host, 'itsaCalc');
  await press('Work out the tax');
  await calculation.asked;
  await pick(/^The information I have provided/);
  calculation.answer();
  await expect.poll(() => screen.queryByText('HMRC are working it out…')).toBeNull();
  expect((await screen.findByRole('checkbox')).ariaChecked).toBe('false');
});

test('nobody declares what can’t be read', async () => {
  host.answers['/api/hmrc'] = (body, usual) => {
    if ((body as { action: string }).action === 'itsaStatus') throw new Refused(500);
    return usual();
  };
  await openYearEnd(true);
  await press('Work out the tax');
  await says("The declaration that you have to read first didn't load.");
  expect(screen.queryByRole('checkbox')).toBeNull();
  expect((await screen.findByRole('button', { name: 'Send my tax return' })).ariaDisabled).toBe('true');
  host.answers['/api/hmrc'] = undefined;
  await press('Try again');
  await pick(/^The information I have provided/);
  await press('Send my tax return');
  await expect.poll(title).toBe('Sent');
});

test('a return whose answer was lost is known to have gone; of a changed one nobody knows', async () => {
  await openYearEnd(true);
  const declare = async (button: string) => {
    await press('Work out the tax');
    await pick(/^The information I have provided/);
    await press(button);
  };
  host.fault = (path, action) => (action === 'itsaFinal' ? 'reply lost' : undefined);
  await declare('Send my tax return');
  await expect.poll(title).toBe('Sent');
  await says(/^Sent 28 Jun 2026. You can change it/);
  expect(await filed('return')).toHaveLength(1);

  await type('Amount', '100');
  await pressAt(-1, 'Send again');
  await expect.poll(() => filed('refunded')).toHaveLength(2);
  host.fault = (path, action) => (action === 'itsaFinal' ? 'lost' : undefined);
  await declare('Send the changed return');
  await expect.poll(title).toBe('It may have gone');
  expect(screen.queryByRole('button', { name: 'Send the changed return' })).toBeNull();
  expect(await filed('return')).toHaveLength(1);
});
