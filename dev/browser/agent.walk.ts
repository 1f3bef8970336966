import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { appWithHost, picture, press, shown } from './app';
import { barriers } from './axe';

/** A cow that came by her tag alone. */
const day = '2027-01-01';
const cow = {
  id: 'test-1',
  tag: 'UK349217100001',
  species: 'cattle',
  status: 'on_farm',
  arrivedOn: day,
  createdAt: day,
};
const app = appWithHost({ testHerd: () => ({ animals: [cow] }) });

async function phoneWithCow() {
  const page = await app.open('/livestock');
  await shown(page, '1 cattle');
  return page;
}

async function look(page: Page, name: string) {
  await picture(page, `agent-${name}`);
  expect(await barriers(page)).toEqual([]);
}

/** Draws a stroke across the pad. */
async function sign(page: Page) {
  const hint = page.getByText('Sign here with your finger');
  await hint.scrollIntoViewIfNeeded();
  const { x, y } = (await hint.boundingBox())!;
  await page.mouse.move(x + 20, y + 60);
  await page.mouse.down();
  for (let i = 0; i < 30; i++) await page.mouse.move(x + 20 + i * 7, y + 60 + 25 * Math.sin(i));
  await page.mouse.up();
  await shown(page, 'Clear and sign again');
}

test('the form is filled in, signed and sent, and the next day we are the agent', async () => {
  const page = await phoneWithCow();
  await page.goto('/appoint-agent');
  await shown(page, 'Your details, as BCMS have them');
  await look(page, 'form');
  await page.getByLabel('CPH number').fill('12/345/6789');
  await page.getByLabel('Your name — title, initials, surname').fill('Mr S Thornton');
  await page.getByLabel('Holding address, with postcode').fill('Beck House\nAskerdale\nKendal LA8 0XX');
  await sign(page);
  await look(page, 'signed');
  await press(page, 'Sign and send to BCMS');
  await shown(page, 'Sent to BCMS');
  await look(page, 'sent');
  await press(page, 'OK');
  await shown(page, 'Waiting for BCMS');
  await look(page, 'waiting');

  app.service.clock.daysAhead++;
  await page.evaluate(() => globalThis.__tavrelOnChange!());
  await shown(page, 'Tavrel is your agent');
  await look(page, 'appointed');
});

test('a login that is saved fills in what the cattle’s records lack', async () => {
  const page = await phoneWithCow();
  await page.goto('/bcms-login');
  await shown(page, 'CTS Web Services user ID');
  await look(page, 'login');
  await page.getByLabel('CTS Web Services user ID').fill('123-456-789');
  await page.getByLabel('Password').fill('a secret');
  await page.getByLabel('Holding (CPH)').fill('12/345/6789');
  await press(page, 'Save');
  await shown(page, /accepted it — 1 cattle on the holding\.\s+Filled in details for 1 animal\./);
  await look(page, 'login-saved');
  await press(page, 'OK');
  await shown(page, 'Saved · 123-456-789 · 12/345/6789');
  await look(page, 'login-kept');
  await press(page, 'Remove it');
  await press(page, 'Remove');
  await shown(page, 'CTS Web Services user ID');
  await page.goto('/animal/test-1');
  await shown(page, /^Breed: \w+/);
});
