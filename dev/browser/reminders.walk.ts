import type { Page } from 'playwright-core';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openHost, type Host } from '@/dev/host/host';
import { serveHost, type Running } from '@/dev/host/server';
import { addDays, todayIso } from '@/lib/base/days';
import type { press } from '@/lib/device/keptNotices';
import type { Scheduled } from '@/lib/device/notify';
import { browserApp } from './app';

const app = browserApp();
const today = todayIso();
const createdAt = `${today}T06:00:00.000Z`;
const cow = { id: 'cow', tag: 'UK349217100001', species: 'cattle', sex: 'female', femaleType: 'cow', createdAt };
const bill = {
  id: 'bill',
  payee: 'Hill Vets',
  amount: 120,
  dueDate: addDays(today, 5),
  paid: 0,
  confirmed: 1,
  createdAt,
};

let host: Host;
let running: Running;
beforeEach(async () => {
  const animals = [{ ...cow, status: 'on_farm', groupName: 'Breeding', passportAppliedAt: today, dob: '2020-05-01' }];
  host = openHost(':memory:', { testHerd: () => ({ animals, bills: [bill] }) });
  running = await serveHost(host);
  app.host = running.url;
});
afterEach(() => running.stop());

declare const tavrelNotices: { waiting: Scheduled[]; press: typeof press };

/** The titles of the reminders that wait, with the screens that they open. */
const reminders = (page: Page) =>
  page.evaluate(() => tavrelNotices.waiting.map(({ title, data }) => `${title} ${data?.screen}`).sort());
/** A rebuild follows the sync that a change or a launch starts. */
const soon = { timeout: 15_000 };
const click = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true }).click();

test('a calf’s reminders last until its passport is applied for, a bill’s until its button pays it', async () => {
  const page = await app.open();
  const billDue = 'Bill due /ledger?kind=bills&bill=bill&show=due';
  await expect.poll(() => reminders(page), soon).toEqual([billDue]);

  await click(page, 'Record');
  await click(page, /^Birth \/ Death/);
  await click(page, /^Birth Passport/);
  await click(page, 'Next');
  await click(page, 'Next');
  await click(page, 'Type her number or scan her passport');
  await page.getByLabel("Dam's tag").fill(cow.tag);
  await click(page, 'Next');
  await click(page, 'Limousin');
  await click(page, 'Next');
  await page.getByLabel('New tag number').fill('UK349217200002');
  await click(page, 'Next');
  await click(page, 'Next');
  await click(page, 'Save — done');
  await click(page, 'Not now');
  const ofCalf = async () => (await reminders(page)).filter((title) => title.startsWith('Passport'));
  await expect
    .poll(ofCalf, soon)
    .toEqual([
      expect.stringMatching(/^Passport deadline \/animal\/\w+$/),
      expect.stringMatching(/^Passport due tomorrow \/animal\/\w+$/),
    ]);

  await page.getByRole('tab', { name: 'Home' }).click();
  await page.getByText(/passport due/).click();
  await click(page, /applied/i);
  await page.getByRole('button', { name: /applied/i }).waitFor({ state: 'hidden' }); // stored by then
  await page.goto('/');
  await expect.poll(() => reminders(page), soon).toContain(billDue);
  expect(await ofCalf()).toEqual([]);
  await page.getByText('Hill Vets').waitFor();
  expect(await page.getByText(/passport due/).count()).toBe(0);

  await page.evaluate(() => {
    const notice = tavrelNotices.waiting.find(({ title }) => title === 'Bill due')!;
    return tavrelNotices.press(notice, 'Mark paid');
  });
  await expect.poll(() => reminders(page), soon).not.toContain(billDue);
  const onHost = () => host.db.prepare(`SELECT row ->> 'paid' AS paid FROM records WHERE id = 'bill'`).get();
  await expect.poll(onHost, soon).toEqual({ paid: 1 });
});
