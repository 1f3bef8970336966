import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { ledgerHolds } from '@/dev/host/ledger/booking';
import { addDays, todayHere } from '@/lib/base/days';
import { appWithHost, cutSignal, farmCode, goBack, picture, press, shown } from './app';
import { barriers } from './axe';

const today = todayHere();
const createdAt = new Date().toISOString();
/** In the order in which they go; every fifteenth has no amount, which no ledger takes. */
const bills = Array.from({ length: 45 }, (_, i) => ({
  ...{ id: `bill-${i}`, payee: `Border Feeds ${i}`, amount: i % 15 === 4 ? null : 100 + i, vat: 0, category: 'feed' },
  ...{ paid: 0, confirmed: 1, billedOn: addDays(today, i), dueDate: addDays(today, 60) },
  createdAt,
}));
const app = appWithHost({ testHerd: () => ({ bills }) });

const held = () => ledgerHolds(app.service, { farm: farmCode(app), provider: 'xero' });

async function connect(page: Page, name: string, button: string) {
  const opened = page.waitForEvent('popup');
  await press(page, new RegExp(`^Connect ${name}`));
  await (await opened).getByText(button).click();
}

async function sendSinceToday(page: Page) {
  await press(page, 'From: Pick a date');
  await press(page, 'Today');
  await press(page, 'Send to Xero');
}

test('from the books to Xero: linked, matched, and each paper there once, though the app was closed half-way', async () => {
  const page = await app.open('/money');
  await press(page, /^Profit & loss/);
  await press(page, /^Xero and QuickBooks/);
  await shown(page, /^Still keep Xero or QuickBooks/);
  await picture(page, 'ledgers-none');
  await connect(page, 'Xero', 'Let Tavrel into two');
  await shown(page, 'Which organisation?');
  await picture(page, 'ledgers-choose');
  await press(page, /made up/);
  await shown(page, /^Linked to .* · practice company/);
  await press(page, /^Match your accounts/);
  await press(page, 'Let Tovo match them');
  await shown(page, /^Amber ones/);
  await press(page, 'Save');
  await shown(page, /matched\. Change any of them/);
  expect(await barriers(page)).toEqual([]);

  // Closed while the second batch is on its way.
  let arrived!: () => void;
  const second = new Promise<void>((done) => (arrived = done));
  let batches = 0;
  app.running.fault = (_, action) => {
    if (action !== 'sendSince' || ++batches < 2) return undefined;
    arrived();
    return { until: new Promise(() => {}) };
  };
  await sendSinceToday(page);
  await second;
  await shown(page, 'Sending… 10 of 45');
  await picture(page, 'ledgers-sending');
  const phone = page.context();
  await page.close();
  app.running.fault = () => undefined;
  await expect.poll(() => held().length).toBeGreaterThan(10);

  const again = await phone.newPage();
  await again.goto('/new/bill?edit=bill-40');
  await again.getByLabel('Amount, £ (optional)').fill('999');
  app.running.fault = (_, action) => (action === 'push' ? 'lost' : undefined); // the new sum stays here for now
  await press(again, /^Save/);
  await again.getByRole('tab', { name: 'Home' }).waitFor();
  await again.goto('/ledgers');
  await shown(again, /^Linked to/);
  app.running.fault = () => undefined;
  await sendSinceToday(again);
  await shown(again, /^\d+ sent, 3 held back:$/);
  await again.getByText('held back').scrollIntoViewIfNeeded();
  await picture(again, 'ledgers-held-back');
  const whole = bills.filter(({ amount }) => amount).map(({ id, amount }) => [id, id === 'bill-40' ? 999 : amount]);
  expect(
    held()
      .map(({ id, total }) => [id, total])
      .sort(),
  ).toEqual(whole.sort());
  await shown(again, /42 sent/);
});

test('without signal nothing is said to be unlinked, and a second ledger is linked beside the first', async () => {
  const page = await app.open('/ledgers', { context: { viewport: { width: 360, height: 640 } } });
  await connect(page, 'Xero', 'Let Tavrel into one');
  await shown(page, /^Linked to/);
  await connect(page, 'QuickBooks', 'Cancel');
  await connect(page, 'QuickBooks', 'Let Tavrel into one');
  await shown(page, 'Disconnect QuickBooks');
  await picture(page, 'ledgers-both');
  await cutSignal(page);
  await page
    .getByRole('button', { name: /^Match your accounts/ })
    .first()
    .click();
  await shown(page, /^Needs signal/);
  await goBack(page);
  await shown(page, /^We couldn't ask/);
  await picture(page, 'ledgers-no-signal');
  await cutSignal(page, false);
  await press(page, 'Try again');
  await press(page, 'Disconnect Xero');
  await press(page, 'Disconnect');
  await shown(page, 'Connect Xero as well ›');
});
