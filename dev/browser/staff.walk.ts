import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { recordsOf } from '@/dev/host/play';
import { appWithHost, cutSignal, farmCode, picture, press, shown, shownExactly } from './app';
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

test('a worker’s hours reach the farm once, are approved and paid, and the phone leaves a farm that is closed', async () => {
  const farmer = await app.open('/your-data');
  await press(farmer, 'Turn on cloud backup');
  await shownExactly(farmer, 'Done.');
  const last = { id: 'last', worker: 'Jo Hill', workedOn: '2020-01-06', hours: 8, rate: 12.75, approved: 1 };
  await othersWrite(app, farmer, 'shifts', { ...last, createdAt: '2020-01-06T18:00:00.000Z' });
  await farmer.goto('/timesheets');
  await press(farmer, 'Let your staff put their own hours in');
  const code = (await farmer.getByText(/^[A-Z0-9]{8}$/).textContent())!;

  const worker = await app.open('/farm-settings');
  await worker.getByRole('button', { name: 'Staff' }).click();
  await worker.getByText("Work on someone else's farm?").click();
  await shown(worker, 'The code from your boss');
  await picture(worker, 'staff-join');
  await worker.getByLabel('The code from your boss').fill(code.toLowerCase());
  await worker.getByLabel('Your name').fill('jo hill');
  await press(worker, 'Join the farm');
  await answer(worker, 'You’re in', 'Right');
  await shown(worker, 'Nothing yet.');
  await shown(worker, 'Jo Hill · Tavrel farm');
  await picture(worker, 'staff-empty');
  expect(await barriers(worker)).toEqual([]);
  await worker.goBack(); // nothing but leaving the farm leads out
  await worker.waitForURL('**/worker');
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
