import { render, screen } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { renameTable } from '@/dev/renameTable';
import { clipboard } from '@/lib/device/clipboard.node';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { shared } from '@/lib/device/share.node';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { write } from '@/lib/store/db';
import { insert } from '@/lib/store/rows';
import { addRota } from '@/lib/store/staff/rota';
import { addShift, listShifts } from '@/lib/store/staff/shifts';
import { activeWorkers } from '@/lib/store/staff/workers';
import Shift from '@/routes/new/shift';
import Rota from '@/routes/rota';
import Timesheets from '@/routes/timesheets';
import { next, params, press, router, type } from './setup';

freshFarm();
const host = freshHost();
beforeEach(() => void (asked.length = answers.length = shared.length = 0));

const says = (text: string | RegExp) => screen.findByText(text);
const gone = (text: string | RegExp) => expect.poll(() => screen.queryByText(text)).toBeNull();
const told = (title: string) => expect.poll(() => asked.at(-1)?.title).toBe(title);
const booked = (id: string, worker: string, workedOn: string, hours: number, rate?: number) =>
  write((db) =>
    insert(db, 'shifts', { id, worker, workedOn, hours, rate, approved: 0, note: `Job ${id}`, createdAt: id }),
  );

test('hours that staff booked are approved one by one and all at once, and binned', async () => {
  await booked('a', 'Ann', '2026-09-03', 7.25);
  await booked('b', 'Ann', '2026-09-02', 8, 18.75);
  await booked('c', 'Bob', '2026-09-01', 5);
  render(<Timesheets />);
  await says('shifts to approve');
  await says('15.3 hours');
  await says('2026-09-03 — 7.25 hours');
  await says('Job a');

  await says('£18.75 an hour: £150.00');
  expect(screen.getAllByText('No rate yet')).toHaveLength(2);
  const next = await says('2026-09-02 — 8 hours');
  const takesTaps = () => {
    let at: Element | null = next;
    while (at && getComputedStyle(at).pointerEvents !== 'none') at = at.parentElement;
    return !at;
  };
  await expect.poll(takesTaps).toBe(true);
  const whenMoved = new Promise((done) => {
    const watcher = new MutationObserver(() => {
      if (screen.queryByText('Job a')) return;
      watcher.disconnect();
      done(takesTaps());
    });
    watcher.observe(document.body, { childList: true, subtree: true });
  });
  answers.push('1450', 'Cancel');
  await press('Approve Ann, 2026-09-03');
  await told('£1,450.00 an hour?');
  expect(asked.at(-1)!.message).toBe('7.3 hours come to £10,512.50.');
  answers.push('14.50', 'Approve');
  await press('Approve Ann, 2026-09-03');
  expect(await whenMoved).toBe(false);
  expect(asked.at(-2)).toMatchObject({ title: 'What does Ann get an hour?', text: '18.75', isNumber: true });
  answers.push('Cancel');
  await press('Approve all 1 of Bob');
  await told('What does Bob get an hour?');
  answers.push('');
  await press('Approve all 1 of Bob');
  await says('shift to approve');

  answers.push('Leave it');
  await press('Bin Ann, 2026-09-02');
  await told('Not right?');
  expect(asked.at(-1)!.message).toMatch(/^8 hours on 2026-09-02 for Ann\. Binning/);
  answers.push('Bin it');
  await press('Bin Ann, 2026-09-02');
  await says('hours in September 2026');
  expect((await listShifts()).map(({ id, approved, rate }) => [id, approved, rate])).toEqual([
    ['a', 1, 14.5],
    ['c', 1, null],
  ]);
});

test('a day of a month is changed and deleted, and the wages are sent', async () => {
  await addShift({ worker: 'Ann', workedOn: '2026-09-03', hours: 8, rate: 14.5 });
  await addShift({ worker: 'Bob', workedOn: '2026-08-03', hours: 8 });
  render(<Timesheets />);
  await press(/^September 2026/);
  await says('Showing');
  await gone(/^August/);
  await press(/^Ann/);
  await type('Date', '2026-02-31');
  await press('Save');
  await told('Check it');
  await type('Date', '2026-09-04');
  await type('Hours', '7,25');
  await press('Save');
  await says('7.25h · £105.13');
  await press(/^Ann/);
  await type('£ an hour', '15');
  await press('Save');
  await says('7.25h · £108.75');
  await press("Send this month's wages");
  await expect
    .poll(() => shared)
    .toEqual([
      {
        title: 'Wages — September 2026',
        message: 'Tavrel — wages for September 2026\n\nAnn  7.3h  £108.75\n\nTotal  7.3 hours · £108.75',
      },
    ]);
  await press(/^Ann/);
  answers.push('Delete');
  await press('Delete');
  await press(/^August 2026/); // the month is empty, so all others are there again
  await says('8h');
});

test('a worker who left can be brought back, also the only one', async () => {
  await addShift({ worker: 'Ann', workedOn: '2026-09-03', hours: 8 });
  render(<Timesheets />);
  await press('See totals');
  answers.push('They have left');
  await press('Left the farm: Ann');
  await says('No longer here');
  expect(await activeWorkers()).toEqual([]);
  await press('Hide totals');
  await press('See totals');
  await press('Back on: Ann');
  await screen.findByRole('button', { name: 'Left the farm: Ann' });
  expect(await activeWorkers()).toEqual(['Ann']);
});

test('no hours are spoken of only where there are none', async () => {
  await renameTable('shifts', 'lost');
  render(<Timesheets />);
  await says('This didn’t load');
  expect(screen.queryByText(/^No hours yet/)).toBeNull();
  await renameTable('lost', 'shifts');
  await press('Try again');
  await says(/^No hours yet/);
});

test('the staff code needs a backup and signal, and is copied', async () => {
  render(<Timesheets />);
  const ask = () => press('Let your staff put their own hours in');
  await ask();
  await told('Needs cloud backup');
  await createFarmBackup('Hill Farm');
  host.fault = () => 'lost';
  await ask();
  await told('Needs signal');
  host.fault = () => undefined;
  await ask();
  await press(/ Copy$/);
  await told('Copied');
  expect(asked.at(-1)!.message).toBe(`${clipboard.text} — send it to them however you like.`);
});

test('hours are logged for the worker and day that the rota gives, at the rate that they got last', async () => {
  await addShift({ worker: 'Ann', workedOn: '2026-09-01', hours: 8, rate: 14.5 });
  Object.assign(params, { worker: 'Ann', date: '2026-09-07' });
  render(<Shift />);
  await says('Step 2 of 5');
  await next();
  await says('Put the hours in, like 7.5.');
  await type('Hours', '7,5');
  await next();
  await expect.poll(() => screen.getByLabelText('£ an hour')).toHaveProperty('value', '14.5');
  await next(2);
  await says('£108.75');
  await press('Save the hours');
  await expect.poll(() => router.back.mock.calls.length).toBe(1);
  expect((await listShifts())[0]).toMatchObject({ worker: 'Ann', workedOn: '2026-09-07', hours: 7.5, rate: 14.5 });
});

test('the rota puts workers down for a day, and says whose hours are in', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 5, 12), toFake: ['Date'] });
  try {
    await addShift({ worker: 'Ann', workedOn: '2027-01-04', hours: 4 });
    await addRota({ worker: 'Ann', onDate: '2027-01-04' });
    render(<Rota />);
    await says('December 2026');
    await press('Next month');
    await says('January 2027');
    await press('Mon 4 Jan 2027, 1 on, hours logged');
    await says('On the rota · 4h logged');
    await type("Who's on", ' Bob ');
    await type('Doing what (optional)', 'Silage');
    await press('Put on the rota');
    await says('Silage · hours not in');
    await screen.findByRole('button', { name: 'Mon 4 Jan 2027, 2 on, hours not in' });
    await press('Add hours of Bob');
    expect(router.push).toHaveBeenCalledWith({
      pathname: '/new/shift',
      params: { worker: 'Bob', date: '2027-01-04' },
    });
    await press("Send this month's rota");
    await expect
      .poll(() => shared.at(-1))
      .toEqual({
        title: 'Rota — January 2027',
        message: 'Rota — January 2027\n\nMon 4  Ann, Bob (Silage)',
      });
    await press('Remove Ann');
    await gone('On the rota · 4h logged');
    await press('Previous month');
    await says(/^Tap a day/);
  } finally {
    vi.useRealTimers();
  }
});
