import { render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { otherFarm } from '@/dev/otherFarm';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { setOffline } from '@/lib/device/network.node';
import { saveAboutYou } from '@/lib/link/farm/aboutYou';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { bookHours, isWorkerPhone, joinAsWorker } from '@/lib/staff/worker';
import JoinWorker from '@/routes/join-worker';
import { MyHours } from '@/ui/staff/worker/MyHours';
import { press, router, type } from './setup';

process.env.TZ = 'Europe/London';

freshFarm();
const host = freshHost();
afterEach(() => {
  vi.useRealTimers();
  asked.length = 0;
});

/** The dialogs since the last look. */
const told = () => asked.splice(0).map(({ title, message }) => `${title}: ${message}`);

test('a phone that runs a farm joins another one as staff', async () => {
  const { workerCode } = otherFarm(host);
  await createFarmBackup('Hill Farm');
  await saveAboutYou('Jo Hill', '07700 900123');
  render(<JoinWorker />);
  await screen.findByText('This phone runs a farm');
  await screen.findByDisplayValue('Jo Hill');

  const tries = [
    ['abcde', 'Jo', 'The code: Eight letters and numbers, from whoever you work for.'],
    ['abcdef', ' ', 'Your name: So the boss knows whose hours these are.'],
    [
      'abcdef',
      'Jo',
      "That code doesn't match a farm: Check it with the boss — it should be eight letters and numbers.",
    ],
  ] as const;
  for (const [code, name, words] of tries) {
    await type('The code from your boss', code);
    await type('Your name', name);
    await press('Join the farm');
    await expect.poll(told).toEqual([words]);
  }
  await screen.findByDisplayValue('ABCDEF');
  await type('The code from your boss', workerCode.toLowerCase());
  host.fault = () => 'lost';
  await press('Join the farm');
  await expect.poll(told).toEqual([expect.stringContaining("Couldn't join: Needs a bit of signal")]);
  host.fault = () => undefined;
  await press('Join the farm');
  await expect.poll(() => router.replace.mock.calls).toEqual([['/worker']]);
  expect([told(), await isWorkerPhone()]).toEqual([[expect.stringContaining("You’re in: You're on Vale Farm.")], true]);
});

test('hours are checked, and go down for the day that was picked', async () => {
  vi.useFakeTimers({ now: new Date('2026-09-27T12:00:00Z'), toFake: ['Date'] }); // a Sunday
  const farm = otherFarm(host);
  await joinAsWorker(farm.workerCode, 'Jo');
  for (const day of ['2026-09-20', '2026-09-21']) await bookHours(day, 7.25);
  render(<MyHours />);
  await screen.findByText('7.3'); // of this week, which began on Monday
  for (const [hours, button, title] of [
    ['abc', 'Put down my hours', 'How many hours?'],
    ['-3', 'Put down my hours', 'How many hours?'],
    ['24,5', 'Put down 24.5 hours', 'That many?'],
  ] as const) {
    await type('Hours', hours);
    await press(button);
    await expect.poll(told).toEqual([expect.stringContaining(title)]);
  }

  answers.push('2026-9-1', '2026-02-30', '2026-09-19');
  for (const next of ['Another day', 'Another day', 'Sat 19 Sep']) {
    await press('Another day');
    await screen.findByRole('button', { name: next });
  }
  await type('Hours', '7,5');
  await press('Put down 7.5 hours');
  await screen.findByText('Sat 19 Sep — 7.5 hours');
  await screen.findByRole('button', { name: 'Another day' });
  expect(
    farm
      .shifts()
      .map(({ workedOn }) => workedOn)
      .sort(),
  ).toEqual(['2026-09-19', '2026-09-20', '2026-09-21']);
});

test('while hours are on their way nothing changes them, and the next ones begin with today', async () => {
  const farm = otherFarm(host);
  await joinAsWorker(farm.workerCode, 'Jo');
  let arrive = () => {};
  const until = new Promise<void>((resolve) => (arrive = resolve));
  host.fault = (_, action) => (action === 'workerAddShift' ? { until } : undefined);
  render(<MyHours />);
  await press('Yesterday');
  await type('Hours', '9');
  await press('Put down 9 hours');
  await screen.findByText('Saving…');
  await press('Today');
  const boxes = screen.getAllByRole<HTMLInputElement>('textbox');
  expect(boxes.map(({ value, readOnly }) => [value, readOnly])).toEqual([
    ['9', true],
    ['', true],
  ]);
  arrive();
  await screen.findByRole('button', { name: 'Put down my hours' });
  expect(boxes.map(({ value, readOnly }) => [value, readOnly])).toEqual([
    ['', false],
    ['', false],
  ]);
});

test('hours of a summer night go down for the day that has begun', async () => {
  vi.useFakeTimers({ now: new Date('2026-06-20T23:30:00Z'), toFake: ['Date'] }); // half past midnight on the farm
  const farm = otherFarm(host);
  await joinAsWorker(farm.workerCode, 'Jo');
  render(<MyHours />);
  await type('Hours', '5');
  await press('Put down 5 hours');
  await screen.findByText('Today — 5 hours');
  expect(farm.shifts()).toMatchObject([{ workedOn: '2026-06-21' }]);
});

test('hours that didn’t go are said to be missing until they do, and others replace them only when the worker says so', async () => {
  vi.useFakeTimers({ now: new Date('2026-12-28T21:00:00Z'), toFake: ['Date'] }); // a Monday
  const farm = otherFarm(host);
  const down = () => farm.shifts().map(({ workedOn, hours }) => [workedOn, hours]);
  await joinAsWorker(farm.workerCode, 'Jo');
  host.fault = () => 'lost';
  const { unmount } = render(<MyHours />);
  await type('Hours', '9');
  vi.setSystemTime('2026-12-29T05:00:00Z'); // typed last night
  await press('Put down 9 hours');
  await screen.findByText(/^Yesterday — 9 hours aren't with the farm yet/);
  expect([told(), screen.queryByText(/your hours are safe/)]).toEqual([[expect.stringContaining("Didn't save")], null]);
  unmount(); // the app was closed

  host.fault = () => undefined;
  render(<MyHours />);
  await screen.findByText(/^Nothing yet/);
  await screen.findByText(/^Yesterday — 9 hours aren't with the farm yet/);
  answers.push('Stay');
  await press('Leave this farm');
  await expect.poll(told).toEqual([expect.stringContaining("Yesterday — 9 hours aren't with the farm yet. Leave now")]);

  await press('Today');
  await type('Hours', '8');
  answers.push('Leave it', 'Put them down first');
  await press('Put down 8 hours');
  await expect.poll(told).toEqual([expect.stringContaining('so Today — 8 hours would take their place')]);
  expect(down()).toEqual([]);
  await press('Put down 8 hours');
  await screen.findByText('Today — 8 hours');
  expect(down().sort()).toEqual([
    ['2026-12-28', 9],
    ['2026-12-29', 8],
  ]);
  expect(screen.queryByText(/with the farm yet/)).toBeNull();
});

test('a list that can’t be had isn’t called empty, and fills in when signal returns', async () => {
  const farm = otherFarm(host);
  await joinAsWorker(farm.workerCode, 'Jo');
  host.fault = () => 'lost';
  render(<MyHours />);
  await screen.findByText(/^No signal — your hours are safe/);
  expect([screen.queryByText(/^Nothing yet/), screen.getAllByText('—').length]).toEqual([null, 2]);
  host.fault = () => undefined;
  setOffline(false);
  await screen.findByText(/^Nothing yet/);
  expect(screen.queryByText(/^No signal/)).toBeNull();
});

test('hours are taken back until the farm approves them, whatever becomes of the answer', async () => {
  const farm = otherFarm(host);
  await joinAsWorker(farm.workerCode, 'Jo');
  for (const hours of [4, 5]) await bookHours('2026-12-30', hours);
  render(<MyHours />);
  const approved = farm.shifts().find(({ hours }) => hours === 5)!;
  const waiting = (hours: number) => new RegExp(`^Waiting ✕, .* ${hours} hours`);
  await screen.findByRole('button', { name: waiting(5) });
  farm.put({ id: approved.id, approved: 1 });
  answers.push('Take it back', 'Take it back');
  await press(waiting(5));
  await screen.findByText('Approved');
  expect(told()).toEqual([expect.stringContaining('Take it back?'), expect.stringContaining('Already approved')]);

  host.fault = (_, action) => (action === 'workerDeleteShift' ? 'reply lost' : undefined);
  await press(waiting(4));
  await expect.poll(() => screen.queryByText(/4 hours/)).toBeNull();
  expect([told().length, farm.shifts().length]).toEqual([1, 1]);
});

test('a phone that the farm let go can leave, and without signal it stays', async () => {
  const farm = otherFarm(host);
  await joinAsWorker(farm.workerCode, 'Jo');
  farm.close();
  render(<MyHours />);
  await screen.findByText('This phone is no longer on the farm. Ask the boss for a new code.');
  host.fault = () => 'lost';
  answers.push('Leave', 'Leave');
  await press('Leave this farm');
  await expect.poll(() => asked.length).toBe(2);
  expect([told()[1], await isWorkerPhone()]).toEqual([expect.stringContaining('Needs signal for this'), true]);
  host.fault = () => undefined;
  await press('Leave this farm');
  await expect.poll(() => router.replace.mock.calls).toEqual([['/']]);
  expect(await isWorkerPhone()).toBe(false);
});
