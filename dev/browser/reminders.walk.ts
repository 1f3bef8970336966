import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { addDays, todayIso } from '@/lib/base/days';
import type { pressNotice } from '@/lib/device/keptNotices';
import type { Scheduled } from '@/lib/device/notify';
import { appWithHost, press, recordOf, tab } from './app';

const today = todayIso();
const createdAt = new Date().toISOString();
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

const animals = [{ ...cow, status: 'on_farm', groupName: 'Breeding', passportAppliedAt: today, dob: '2020-05-01' }];
const app = appWithHost({ testHerd: () => ({ animals, bills: [bill] }) });

declare const tavrelNotices: { waiting: Scheduled[]; press: typeof pressNotice };

/** The titles of the reminders that wait, with the screens that they open. */
const reminders = (page: Page) =>
  page.evaluate(() => tavrelNotices.waiting.map(({ title, data }) => `${title} ${data?.screen}`).sort());

test('a calf’s reminders last until its passport is applied for, a bill’s until its button pays it', async () => {
  const page = await app.open();
  const billDue = 'Bill due /ledger?kind=bills&bill=bill&show=due';
  await expect.poll(() => reminders(page)).toEqual([billDue]);

  await recordOf(page, /^Birth Passport/);
  await press(page, 'Next');
  await press(page, 'Next');
  await press(page, 'Type her number or scan her passport');
  await page.getByLabel("Dam's tag").fill(cow.tag);
  await press(page, 'Next');
  await press(page, 'Limousin');
  await press(page, 'Next');
  await page.getByLabel('New tag number').fill('UK349217200002');
  await press(page, 'Next');
  await press(page, 'Next');
  await press(page, 'Save — done');
  await press(page, 'Not now');
  const ofCalf = async () => (await reminders(page)).filter((title) => title.startsWith('Passport'));
  await expect
    .poll(ofCalf)
    .toEqual([
      expect.stringMatching(/^Passport deadline \/animal\/[\w-]+$/),
      expect.stringMatching(/^Passport due tomorrow \/animal\/[\w-]+$/),
    ]);

  await tab(page, 'Home');
  await page.getByText(/passport due/).click();
  await press(page, /applied/i);
  await page.getByRole('button', { name: /applied/i }).waitFor({ state: 'hidden' }); // stored by then
  await page.goto('/');
  await expect.poll(() => reminders(page)).toContain(billDue);
  expect(await ofCalf()).toEqual([]);
  await page.getByText('Hill Vets').waitFor();
  expect(await page.getByText(/passport due/).count()).toBe(0);

  await page.evaluate(() => {
    const notice = tavrelNotices.waiting.find(({ title }) => title === 'Bill due')!;
    return tavrelNotices.press(notice, 'Mark paid');
  });
  await expect.poll(() => reminders(page)).not.toContain(billDue);
  const onHost = () => app.service.db.prepare(`SELECT row ->> 'paid' AS paid FROM records WHERE id = 'bill'`).get();
  await expect.poll(onHost).toEqual({ paid: 1 });
});
