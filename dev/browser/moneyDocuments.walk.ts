import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { outboxOf } from '@/dev/host/outbox';
import { makeTestHerd } from '@/dev/host/testHerd';
import { addMonths, todayIso } from '@/lib/base/days';
import { fmtDate } from '@/lib/base/format';
import { monthInFull } from '@/lib/base/when';
import { allScreensHere, appWithHost, cutSignal, phoneWithFarm, picture, press, shown } from './app';
import { barriers } from './axe';
import { othersWrite } from './others';

const app = appWithHost({ testHerd: () => makeTestHerd({ today: todayIso(), cattle: 60 }) });

const first = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name }).filter({ visible: true }).first().click();

/** What kind of document a press opens beside the app. */
async function opened(page: Page, button: string) {
  const beside = page.context().waitForEvent('page');
  await first(page, button);
  const document = await beside;
  const { pathname, search } = new URL(document.url());
  await document.close();
  return (await fetch(`${app.host}${pathname}${search}`)).headers.get('content-type');
}

test('papers are looked at, followed up and given to the accountant', async () => {
  const page = await phoneWithFarm(app);
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await page.goto('/ledger?kind=invoices&show=due');
  await allScreensHere(page);
  expect(await opened(page, 'View invoice')).toBe('application/pdf');
  await first(page, /^More for/);
  await shown(page, 'Chase it');
  expect(await barriers(page)).toEqual([]);
  await picture(page, 'invoice more');
  await press(page, 'Send it again');
  await shown(page, /, with the same PDF\.$/);
  await press(page, 'Send it again');
  await shown(page, / is on its way to /);
  await press(page, 'OK');
  await cutSignal(page);
  await first(page, /^More for/);
  await press(page, 'Chase it');
  await shown(page, 'Try again when you have bars.');
  await press(page, 'OK');
  await first(page, 'View invoice');
  await shown(page, 'Try again when you have a signal.');
  await picture(page, 'invoice not opened');
  await press(page, 'OK');
  await cutSignal(page, false);
  expect(outboxOf(app.service)).toHaveLength(1);

  await page.goto('/ledger?kind=bills&show=check');
  expect(await opened(page, 'View the bill')).toBe('application/pdf'); // out of the e-mail

  // A bill and an invoice of last month, both paid today.
  const [today, before] = [todayIso(), addMonths(todayIso(), -1)];
  const month = monthInFull(today);
  const feed = { id: 'feed', payee: 'Askerdale Feeds', amount: 1200, billedOn: before, dueDate: '2020-01-01' };
  await othersWrite(app, page, 'bills', { ...feed, paid: 0, confirmed: 1, createdAt: before });
  const baling = { id: 'baling', number: 'INV-0900', recipient: 'ned@b.example', total: 90, sentAt: before };
  await othersWrite(app, page, 'invoices', { ...baling, paid: 1, paidOn: today, createdAt: before });
  await page.goto('/ledger?show=due');
  await shown(page, 'Askerdale Feeds');
  await first(page, 'Paid ✓');
  await page.getByText('Askerdale Feeds').waitFor({ state: 'hidden' });

  for (const [kind, title, line] of [
    ['bills', 'Paid', `${fmtDate(today).slice(0, 5)}  Bill     Askerdale Feeds  £1200.00`],
    ['invoices', 'Invoices paid', `${fmtDate(today)}  INV-0900  ned@b.example  £90.00`],
  ] as const) {
    await page.goto(`/ledger?kind=${kind}`);
    await press(page, new RegExp(`^${month}`));
    const file = page.waitForEvent('download');
    await press(page, 'PDF for your accountant');
    expect((await file).suggestedFilename()).toBe(`${title} ${month}.pdf`);
    await (await file).saveAs(`dist/walks/${title}.pdf`); // to look at
    await picture(page, `${title} by month`);
    await press(page, 'Send as a plain list');
    await shown(page, 'Copied');
    expect(await page.evaluate(() => navigator.clipboard.readText())).toContain(line);
    await press(page, 'OK');
  }
});
