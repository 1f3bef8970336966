import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { outboxOf } from '@/dev/host/outbox';
import { makeTestHerd } from '@/dev/host/testHerd';
import { todayIso } from '@/lib/base/days';
import { allScreensHere, appWithHost, cutSignal, goBack, phoneWithFarm, picture, press, tab } from './app';
import { barriers } from './axe';

const today = todayIso();
const app = appWithHost({ testHerd: () => makeTestHerd({ today, cattle: 60 }) });

const mails = () => outboxOf(app.service).map(({ subject, recipient }) => `${subject} to ${recipient}`);
const recorded = (email: string) =>
  app.service.db
    .prepare(
      `SELECT row ->> 'number' AS number, row ->> 'total' AS total, row ->> 'sentAt' AS sentAt FROM records
       WHERE tbl = 'invoices' AND row ->> 'recipient' = ?`,
    )
    .all(email);

async function begin(page: Page) {
  await tab(page, 'Money');
  await page.getByText(/ filed · /).waitFor(); // the farm's details come last
  await press(page, /^Invoice Send/);
  await page.getByLabel("Customer's name").waitFor();
}

/** Answers the questions up to the last look. */
async function hedgeFor(page: Page, name: string, email: string) {
  await page.getByLabel("Customer's name").fill(name);
  await page.getByLabel("Customer's email").fill(email);
  await press(page, 'Next');
  await press(page, 'Pick a saved job');
  await press(page, /^Hedge cutting/);
  await page.getByLabel('How many hours?').fill('6');
  await press(page, 'Add — £252.00');
  await press(page, 'Next');
  await press(page, 'Next');
  await page.getByText('Check and send').waitFor();
}

/** Loses the answer to the next invoice that is sent; `then` comes once the service host has acted on it. */
async function loseAnswer(page: Page, then = async () => {}) {
  let isLost = false;
  await page.route('**/api/invoice', async (route) => {
    if (isLost || /"(reserve|store)":/.test(route.request().postData() ?? '')) return route.fallback();
    isLost = true;
    await route.fetch();
    await then();
    await route.abort().catch(() => {}); // the page may have gone
  });
}

test('a contractor invoices a new customer', async () => {
  const page = await phoneWithFarm(app);
  const look = async (name: string) => {
    expect(await barriers(page)).toEqual([]);
    for (const width of [390, 360]) {
      await page.setViewportSize({ width, height: 780 });
      await picture(page, `invoice ${width} ${name}`);
    }
  };
  await begin(page);
  await look('who');
  await page.getByLabel("Customer's name").fill('Ned Pratt');
  await page.getByLabel("Customer's email").fill('ned@example.com');
  await press(page, 'Next');
  await look('what');
  await press(page, 'Pick a saved job');
  await press(page, /^Hedge cutting/);
  await page.getByLabel('How many hours?').fill('6');
  await press(page, 'Add — £252.00');
  await look('line');
  await press(page, 'Next');
  await press(page, /^Contract work/);
  await page.getByLabel('Their address (optional)').fill('Top House\nKington');
  await page.getByLabel('Work started').fill('12/08/2026');
  await press(page, 'Add a field');
  await page.getByLabel('Field name').fill('Long Meadow');
  await page.getByLabel('Hectares').fill('24.6');
  await look('field');
  await press(page, 'Add field');
  await look('books');
  await press(page, 'Next');
  await look('check');

  const preview = page.context().waitForEvent('page');
  await press(page, 'View the invoice first');
  expect((await preview).url()).toMatch(/INV-\d{4}\.pdf/);
  await press(page, 'Send it — £302.40');
  await page.getByText(/^Invoice INV-0016 for £302.40 is away\.$/).waitFor();
  await look('sent');
  await press(page, 'Done');
  await page.getByText('Your books').waitFor();
  await expect.poll(() => recorded('ned@example.com')).toEqual([{ number: 'INV-0016', total: 302.4, sentAt: today }]);
  expect(mails()).toEqual(['Invoice INV-0016 from T Weaver, Long Meadow Farm to ned@example.com']);
});

test('an invoice goes once, though its answer is lost, the page is closed or there is no signal', async () => {
  const page = await phoneWithFarm(app);
  await allScreensHere(page);
  await begin(page);
  await hedgeFor(page, 'Ned Pratt', 'ned@example.com');
  await cutSignal(page);
  await press(page, /^Send it —/);
  await page.getByText('Try again when you have bars — nothing was sent.').waitFor();
  await picture(page, 'invoice no signal');
  await press(page, 'OK');
  await cutSignal(page, false);
  expect(mails()).toEqual([]);

  await loseAnswer(page);
  await press(page, /^Send it —/);
  await page.getByText('It may have gone already. Try again in a minute: it keeps its number.').waitFor();
  await picture(page, 'invoice no answer');
  await press(page, 'OK');
  await page.getByText('This one may have gone already').waitFor();
  expect(await barriers(page)).toEqual([]);
  await picture(page, 'invoice kept');
  await goBack(page);
  await page.getByText('One may have gone already').waitFor();
  await picture(page, 'invoice kept money');
  await press(page, /^Invoice One/);
  await press(page, 'Send it again');
  await page.getByText(/ is away\.$/).waitFor();
  await press(page, 'Done');
  await expect.poll(() => recorded('ned@example.com')).toHaveLength(1);
  expect(mails()).toHaveLength(1);

  await begin(page);
  await hedgeFor(page, 'Ann Pratt', 'ann@example.com');
  const reloaded = new Promise<void>((done) => void loseAnswer(page, () => page.reload().then(() => done())));
  await press(page, /^Send it —/);
  await reloaded;
  await page.getByText('This one may have gone already').waitFor();
  await press(page, 'Send it again');
  await page.getByText(/ is away\.$/).waitFor();
  await press(page, 'Done');
  await expect.poll(() => recorded('ann@example.com')).toHaveLength(1);
  expect(mails()).toHaveLength(2);
  expect(new Set(mails()).size).toBe(2);
});
