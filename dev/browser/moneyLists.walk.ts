import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { makeTestHerd } from '@/dev/host/testHerd';
import { addDays, todayIso } from '@/lib/base/days';
import { appWithHost, farmCode, partnerPhone, phoneWithFarm, picture, press, scrollList, shown, tab } from './app';
import { barriers } from './axe';
import { paperPhoto, photograph } from './photo';

const today = todayIso();
const farm = makeTestHerd({ today, cattle: 60 });
const emailed = farm.bills!.filter(({ confirmed }) => confirmed === 0);
const more = ['Teme Tractors', 'Ridge Feeds', 'Hill Vets'].map((payee, i) => ({
  ...emailed[0]!,
  ...{ id: `em-${i}`, payee, amount: 100 + i, dueDate: addDays(today, 28 + i), subject: 'Statement for December' },
}));
farm.bills!.push(...more);
farm.meta!.push({ key: 'vatAccounting', value: 'cash' });
const app = appWithHost({ testHerd: () => farm });

const fetchNews = (phone: Page) => phone.evaluate(() => globalThis.__tavrelOnChange!());

test('two phones work through the same bills', async () => {
  const page = await phoneWithFarm(app);
  await tab(page, 'Money');
  await press(page, /^Bills/);
  await shown(page, 'Came in by email — is this right?');
  await shown(page, 'Teme Tractors · £100.00');
  await picture(page, 'money-lists-check');
  expect(await barriers(page)).toEqual([]);
  const waiting = emailed.length + more.length;
  await shown(page, `To approve · ${waiting}`);

  const partner = await partnerPhone(app);
  await partner.goto('/ledger?kind=bills&show=check');
  const card = (phone: typeof page, bill: string) =>
    phone
      .locator('div')
      .filter({ hasText: bill })
      .filter({ has: phone.getByRole('button', { name: 'Not a bill' }) })
      .last();
  const answer = (phone: typeof page, bill: string, name: string) =>
    card(phone, bill).getByRole('button', { name, exact: true }).click();

  // Both say it of one bill, and the partner pays it; here a second one is about to be binned while he approves it.
  await answer(partner, 'Teme Tractors', "That's right");
  await answer(page, 'Teme Tractors', "That's right");
  await press(partner, /^To pay/);
  await partner.getByText('Teme Tractors').waitFor();
  await answer(page, 'Ridge Feeds', 'Not a bill');
  await picture(page, 'money-lists-bin');
  await press(partner, /^To approve/);
  await answer(partner, 'Ridge Feeds', "That's right");
  await expect.poll(async () => (await fetchNews(page), page.getByText('Ridge Feeds ·').count())).toBe(0);
  await press(page, 'Bin it');
  await shown(page, /^Ridge Feeds was approved on another phone meanwhile/);
  await press(page, 'OK');

  await shown(page, `To approve · ${waiting - 2}`);
  await press(page, /^To pay/);
  await shown(page, 'Still to pay — oldest first');
  await shown(page, 'Ridge Feeds');
  await picture(page, 'money-lists-due');
  expect(await barriers(page)).toEqual([]);
  await expect
    .poll(async () => (await fetchNews(partner), partner.getByText(`To approve · ${waiting - 2}`).count()))
    .toBe(1);
});

test('a bill that was ticked off for a day is taken back', async () => {
  const page = await phoneWithFarm(app);
  await page.goto('/ledger?show=due');
  const waiting = () => page.getByRole('button', { name: /^To pay/ }).textContent();
  await shown(page, 'Still to pay — oldest first');
  const before = await waiting();
  await page.getByRole('button', { name: 'Paid ✓' }).first().click();
  await press(page, 'Today');
  await expect.poll(waiting).not.toBe(before);
  await page.getByRole('button', { name: 'Paid ✓' }).first().click();
  await shown(page, 'When was it paid?');
  await page.getByRole('button', { name: 'Today' }).click({ trial: true }); // it has slid in
  await picture(page, 'money-lists-paid-when');
  expect(await barriers(page)).toEqual([]);
  await press(page, 'Close');
  await press(page, 'Paid by month');
  await page
    .getByRole('button', { name: /^\w+ 20\d\d.*bill.*£/ })
    .first()
    .click();
  await page.getByRole('button', { name: 'Not paid' }).first().click();
  await expect.poll(waiting).toBe(before);
});

test('what was paid stands by month, and one month is open at a time', async () => {
  const page = await phoneWithFarm(app);
  await page.goto('/ledger');
  const months = page.getByRole('button', { name: /^\w+ 20\d\d.*£/ });
  await months.nth(1).click();
  await page.getByRole('button', { name: 'Delete' }).first().waitFor();
  await picture(page, 'money-lists-paid');
  expect(await barriers(page)).toEqual([]);
  await months.nth(2).click();
  await expect.poll(() => page.getByRole('button', { expanded: true }).count()).toBe(1);

  await page.goto('/ledger?kind=invoices&show=due');
  await shown(page, 'Waiting to be paid');
  await picture(page, 'money-lists-invoices');
  expect(await barriers(page)).toEqual([]);
  await press(page, 'Paid by month');
  await months.first().click();
  await page
    .getByRole('button', { name: /^Delete INV/ })
    .first()
    .waitFor();
  await picture(page, 'money-lists-invoices-paid');
  expect(await barriers(page)).toEqual([]);
});

test("a bill's photo is seen in full, also on a narrow phone with large text", async () => {
  const page = await phoneWithFarm(app);
  app.service.answers['/api/receipt-scan'] = { bill: { payee: 'Photo Vets', amount: 186.36, dueDate: today } };
  await page.goto('/new/bill');
  await photograph(page, await paperPhoto(page), 'Photograph the bill');
  const read = page.getByText('Read it. Check the details, then save.');
  await read.waitFor();
  await press(page, /^Save/);
  await read.waitFor({ state: 'hidden' });
  await page.goto('/ledger?show=due');
  await press(page, 'Photo of Photo Vets');
  const viewer = page.getByRole('button', { name: /Tap anywhere to close$/ });
  await viewer.locator('img').waitFor();
  await picture(page, 'money-lists-photo');
  expect(await barriers(page)).toEqual([]);
  await page.keyboard.press('Escape');
  await viewer.waitFor({ state: 'hidden' });
  await press(page, 'Photo of Photo Vets');
  await viewer.click();
  await viewer.waitFor({ state: 'hidden' });

  await page.setViewportSize({ width: 360, height: 640 });
  await page.addStyleTag({ content: 'html { text-size-adjust: 200% }' });
  const tooWide = () =>
    page.evaluate(() =>
      [...document.querySelectorAll('[role=button], [role=heading]')]
        .filter((element) => element.getBoundingClientRect().right > innerWidth - 20)
        .map(({ textContent }) => textContent),
    );
  await page.getByText('Photo Vets').scrollIntoViewIfNeeded();
  await picture(page, 'money-lists-large-due');
  expect(await tooWide()).toEqual([]);
  for (const [name, button] of [
    ['To approve', "That's right"],
    ['Paid by month', /^\w+ 20\d\d.*£/],
  ] as const) {
    await press(page, new RegExp(`^${name}`));
    const first = page.getByRole('button', { name: button }).filter({ visible: true }).first();
    await first.scrollIntoViewIfNeeded();
    await picture(page, `money-lists-large-${name}`);
    expect(await tooWide()).toEqual([]);
    if (name === 'Paid by month') await first.click();
  }
  await page.getByRole('button', { name: 'Delete' }).first().scrollIntoViewIfNeeded();
  await picture(page, 'money-lists-large-month');
  expect(await tooWide()).toEqual([]);

  // A ledger that another phone has linked the farm to, for which no account is matched yet.
  const organisation = '[{"id":"farm","name":"Hill Farm"}]';
  app.service.db
    .prepare(
      "INSERT INTO ledger_links (farm, provider, signedInOn, tenants, org) VALUES (?, 'quickbooks', ?, ?, 'farm')",
    )
    .run(farmCode(app), today, organisation);
  await fetchNews(page);
  const link = (name: string) => page.getByRole('button', { name, exact: true }).first();
  await link('Send to QuickBooks').click();
  await shown(page, 'Not sent to QuickBooks');
  await press(page, 'OK');
  await link('Send to QuickBooks again').scrollIntoViewIfNeeded();
  await picture(page, 'money-lists-large-ledger');
  expect(await tooWide()).toEqual([]);
  app.service.db.exec('DELETE FROM ledger_links');
  await fetchNews(page);
  await link('Send to QuickBooks').waitFor({ state: 'hidden' });
});

test('however long the lists are, the farmer sees the bill that a reminder leads to, and the month that was pressed', async () => {
  const [bill] = emailed;
  const common = { ...bill!, confirmed: 1, amount: 60 };
  for (let i = 0; i < 40; i++)
    farm.bills!.push(
      { ...common, id: `due-${i}`, payee: `Due ${i}`, dueDate: addDays(today, i - 40) },
      { ...common, id: `paid-${i}`, payee: `Paid ${i}`, billedOn: '2099-02-01', paid: 1 },
      { ...common, id: `before-${i}`, payee: `Before ${i}`, billedOn: '2099-01-01', paid: 1 },
    );
  const page = await phoneWithFarm(app);
  const isSeen = (text: Locator) =>
    expect
      .poll(async () => {
        const { y = -1 } = (await text.boundingBox()) ?? {};
        return y > 50 && y < 700;
      })
      .toBe(true);
  await page.goto('/ledger?kind=bills&show=due&bill=due-30');
  await isSeen(page.getByText('Due 30', { exact: true }));
  await picture(page, 'money-lists-sought');

  await page.goto('/ledger');
  await press(page, /^February 2099/);
  const next = page.getByRole('button', { name: /^January 2099/ });
  await page.getByRole('button', { name: 'Delete' }).first().waitFor();
  // While the list still measures its rows, the one sought may go again before it is pressed.
  await expect
    .poll(async () => {
      await scrollList(page, 2000);
      return next.click({ timeout: 1000 }).then(
        () => true,
        () => false,
      );
    })
    .toBe(true);
  await isSeen(next);
  await isSeen(page.getByText('Before 0', { exact: true }));
  await picture(page, 'money-lists-next-month');
});
