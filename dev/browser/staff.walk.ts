import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { recordsOf } from '@/dev/host/play';
import { makeTestHerd } from '@/dev/host/testHerd';
import { otherFarm } from '@/dev/otherFarm';
import { todayIso } from '@/lib/base/days';
import {
  allScreensHere,
  appWithHost,
  cutSignal,
  farmCode,
  phoneWithFarm,
  picture,
  press,
  shown,
  shownExactly,
} from './app';
import { barriers } from './axe';
import { othersWrite } from './others';

const app = appWithHost();

/** Waits for a dialog and presses its button. */
async function answer(page: Page, title: string, button: string) {
  const dialog = page.getByRole('dialog', { name: title });
  await dialog.waitFor();
  await dialog.getByRole('button', { name: button, exact: true }).click();
  await dialog.waitFor({ state: 'hidden' });
}

const hoursAtHost = () => recordsOf(app.service, farmCode(app), 'shifts').map(({ hours }) => hours);

/** A farmer's phone at the timesheets, and the code for the farm's staff. */
async function farmerWithCode() {
  const farmer = await app.open('/your-data');
  await press(farmer, 'Turn on cloud backup');
  await shownExactly(farmer, 'Done.');
  await farmer.goto('/timesheets');
  await press(farmer, 'Let your staff put their own hours in');
  return { farmer, code: (await farmer.getByText(/^[A-Z0-9]{8}$/).textContent())! };
}

/** Makes the phone a worker's, by the code that it was given. */
async function joinAs(page: Page, name: string, code: string) {
  await page.getByLabel('The code from your boss').fill(code.toLowerCase());
  await page.getByLabel('Your name').fill(name);
  await press(page, 'Join the farm');
  await answer(page, 'You’re in', 'Right');
}

test('a worker’s hours reach the farm once, are approved and paid, and the phone leaves a farm that is closed', async () => {
  const { farmer, code } = await farmerWithCode();
  const last = { id: 'last', worker: 'Jo Hill', workedOn: '2020-01-06', hours: 8, rate: 12.75, approved: 1 };
  await othersWrite(app, farmer, 'shifts', { ...last, createdAt: '2020-01-06T18:00:00.000Z' });

  const worker = await app.open('/farm-settings');
  await worker.getByRole('button', { name: 'Staff' }).click();
  await worker.getByText("Work on someone else's farm?").click();
  await shown(worker, 'The code from your boss');
  await picture(worker, 'staff-join');
  await joinAs(worker, 'jo hill', code);
  await shown(worker, 'Nothing yet.');
  await shown(worker, 'Jo Hill · Tavrel farm');
  await picture(worker, 'staff-empty');
  expect(await barriers(worker)).toEqual([]);
  await worker.goBack(); // nothing but leaving the farm leads out
  await shown(worker, 'My hours');

  await cutSignal(worker);
  await worker.getByLabel('Hours', { exact: true }).fill('7,5');
  await worker.getByLabel('What you were on (optional)').fill('Silage, second cut');
  await press(worker, 'Put down 7.5 hours');
  await answer(worker, "Didn't save", 'OK');
  await picture(worker, 'staff-no-signal');
  await cutSignal(worker, false);
  await worker.reload(); // the app was closed
  await worker.getByRole('button', { name: 'Put down 7.5 hours' }).waitFor();

  let asked = 0;
  app.running.fault = (_, action) =>
    action === 'workerAddShift' ? 'reply lost' : action === 'workerShifts' && asked++ ? 'lost' : undefined;
  await shown(worker, 'Nothing yet.');
  asked = 0;
  await press(worker, 'Put down 7.5 hours');
  await answer(worker, 'No answer', 'OK');
  app.running.fault = () => undefined;
  await press(worker, 'Put down 7.5 hours');
  await answer(worker, 'Already down', 'OK');
  await shown(worker, 'Today — 7.5 hours');
  expect(hoursAtHost().sort()).toEqual([7.5, 8]);

  await worker.getByLabel('Hours', { exact: true }).fill('4');
  await press(worker, 'Put down 4 hours');
  await shown(worker, 'Today — 4 hours');
  await picture(worker, 'staff-waiting');
  const large = await worker.addStyleTag({ content: 'html { text-size-adjust: 200% }' });
  await worker.getByText('Today — 4 hours').scrollIntoViewIfNeeded();
  await picture(worker, 'staff-large');
  await large.evaluate((style) => (style as Element).remove());

  await farmer.evaluate(() => globalThis.__tavrelOnChange!());
  await shown(farmer, 'shifts to approve');
  await picture(farmer, 'staff-to-approve');
  await press(farmer, 'Approve all 2 of Jo Hill');
  await shownExactly(farmer, '£146.63'); // 11.5 hours at £12.75
  await expect.poll(() => recordsOf(app.service, farmCode(app), 'shifts').every(({ approved }) => approved)).toBe(true);
  await worker.reload();
  await expect.poll(() => worker.getByText('Approved').count()).toBe(2);
  await worker.setViewportSize({ width: 360, height: 640 });
  await picture(worker, 'staff-approved');

  await farmer.goto('/your-data');
  await press(farmer, 'Delete account');
  await answer(farmer, 'Export first', 'Export now');
  await shown(farmer, 'Exported:');
  await press(farmer, 'Delete account');
  await answer(farmer, 'Close your account?', 'Close it for good');
  await answer(farmer, 'Closed', 'OK');
  await worker.reload();
  await shown(worker, 'This phone is no longer on the farm.');
  await picture(worker, 'staff-let-go');
  await press(worker, 'Leave this farm');
  await answer(worker, 'Leave this farm?', 'Leave');
  await worker.getByRole('tab', { name: 'Home', selected: true }).waitFor();
});

test('a new worker’s week, half of it without signal, is paid once', async () => {
  const { farmer, code } = await farmerWithCode();
  const page = await app.open('/join-worker');
  await allScreensHere(page);
  const signal = (there: boolean) => page.context().setOffline(!there);
  await page.clock.install({ time: new Date('2026-12-21T18:00:00Z') }); // a Monday evening
  await joinAs(page, 'Sam Thornton', code);
  await shown(page, 'Nothing yet.');
  const nextDay = () => page.clock.fastForward('24:00:00');
  const type = (hours: string) => page.getByLabel('Hours', { exact: true }).fill(hours);
  const fails = (button: string) => press(page, button).then(() => answer(page, "Didn't save", 'OK'));
  await type('9');
  await press(page, 'Put down 9 hours');
  await shown(page, 'Today — 9 hours');

  await nextDay();
  await signal(false);
  await type('8');
  await fails('Put down 8 hours');
  await shown(page, "Today — 8 hours aren't with the farm yet.");
  await picture(page, 'staff-week-unsent');
  await nextDay();
  await shown(page, "Yesterday — 8 hours aren't with the farm yet.");
  await press(page, 'Today');
  await type('7.5');
  await press(page, 'Put down 7.5 hours');
  await page.getByRole('dialog', { name: 'Replace your last hours?' }).waitFor();
  await picture(page, 'staff-week-others');
  await answer(page, 'Replace your last hours?', 'Leave it');
  await signal(true);
  await page.getByText('No signal').waitFor({ state: 'hidden' });
  await shown(page, "Yesterday — 8 hours aren't with the farm yet."); // they don't go by themselves
  expect(hoursAtHost()).toEqual([9]);
  app.running.fault = (_, action) => (action === 'workerAddShift' ? 'twice' : undefined);
  await press(page, 'Put down 7.5 hours');
  await answer(page, 'Replace your last hours?', 'Put them down first');
  await shown(page, 'Today — 7.5 hours');
  app.running.fault = () => undefined;

  await nextDay();
  await signal(false);
  await type('10');
  await fails('Put down 10 hours');
  await nextDay();
  await signal(true);
  await page.reload(); // the app was closed
  await shown(page, "Yesterday — 10 hours aren't with the farm yet.");
  await press(page, 'Leave this farm');
  await page.getByRole('dialog').getByText('Leave now and they are lost.').waitFor();
  await picture(page, 'staff-week-leave');
  await answer(page, 'Leave this farm?', 'Stay');
  await press(page, 'Put down 10 hours');
  await shown(page, 'Yesterday — 10 hours');
  await picture(page, 'staff-week');

  app.running.fault = (_, action) => (action === 'workerAddShift' ? 'reply lost' : undefined);
  await type('6');
  await press(page, 'Put down 6 hours');
  await shown(page, 'Today — 6 hours');
  app.running.fault = () => undefined;
  expect(hoursAtHost().sort()).toEqual([10, 6, 7.5, 8, 9]);

  await farmer.evaluate(() => globalThis.__tavrelOnChange!());
  await press(farmer, 'Approve all 5 of Sam Thornton');
  await farmer.getByLabel('What does Sam Thornton get an hour?').last().fill('12.20');
  await press(farmer, 'OK');
  await answer(farmer, '£12.20 an hour?', 'Approve');
  await press(farmer, /^December 2026/);
  await shownExactly(farmer, '£494.10'); // 40.5 hours
  for (const day of ['21', '22', '23', '24', '25']) await shown(farmer, `2026-12-${day}`);
  await picture(farmer, 'staff-week-paid');
  await expect.poll(() => recordsOf(app.service, farmCode(app), 'shifts').every(({ approved }) => approved)).toBe(true);
  await page.reload();
  await expect.poll(() => page.getByText('Approved').count()).toBe(5);
});

/** Notes what the page was headed with from its very beginning, however briefly. */
function noteTitles() {
  const titles = new Set<string>();
  const note = () => titles.add(document.body?.innerText.trim().split('\n')[0] ?? '');
  new MutationObserver(note).observe(document, { childList: true, subtree: true });
  Object.assign(globalThis, { titles: { [Symbol.iterator]: () => [...titles].filter(Boolean).values() } });
}

test('a staff phone shows the hours alone at every address, and its own farm again once it has left', async () => {
  app.service.testHerd = () => makeTestHerd({ today: todayIso(), cattle: 20 });
  const farm = otherFarm(app.service);
  const page = await phoneWithFarm(app);
  await page.addInitScript(noteTitles);
  await page.goto('/join-worker');
  await shown(page, 'This phone runs a farm');
  await joinAs(page, 'Jo Hill', farm.workerCode);
  await shown(page, 'Nothing yet.');
  for (const address of [
    '/',
    '/register',
    '/money',
    '/animal/x',
    '/new/upload',
    '/hmrc-connected?code=1',
    '/nowhere',
  ]) {
    await page.goto(address, { waitUntil: 'commit' });
    await shown(page, 'Nothing yet.');
    expect(await page.evaluate('[...titles]')).toEqual(['My hours']);
  }
  await page.evaluate(`tavrelNotices.press({ data: { screen: '/to-file' } })`);
  await page.goBack();
  await shown(page, 'Nothing yet.');
  await press(page, 'Leave this farm');
  await answer(page, 'Leave this farm?', 'Leave');
  await page.getByRole('tab', { name: 'Home', selected: true }).waitFor();
  await page.getByRole('tab', { name: 'Livestock' }).click();
  await shown(page, /^[1-9]\d{2,} sheep$/);
});
