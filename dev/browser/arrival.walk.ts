import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { holdAnswer } from '@/dev/freshHost';
import { makeTestHerd } from '@/dev/host/testHerd';
import { todayIso } from '@/lib/base/days';
import { appWithHost, picture, shown, tab } from './app';

const app = appWithHost({ testHerd: () => makeTestHerd({ today: todayIso(), cattle: 90 }) });

const COMING = 'Your farm’s records are on their way.';
const count = (page: Page, text: string | RegExp) =>
  page.getByText(text, { exact: true }).filter({ visible: true }).count();

test('on a slow line a new phone says of no figure that it is the farm’s before all records are there', async () => {
  const held = holdAnswer(app.running, 'pull');
  const page = await app.open();
  await held.asked;
  const phone = await page.context().newCDPSession(page);
  const line = { offline: false, latency: 400, downloadThroughput: 250_000, uploadThroughput: 50_000 };
  await phone.send('Network.emulateNetworkConditions', line);
  await shown(page, COMING);
  await picture(page, 'arrival-home');
  await tab(page, 'Money');
  await shown(page, COMING);
  expect(await count(page, /£/)).toBe(0);
  await picture(page, 'arrival-money');
  await tab(page, 'Livestock');
  await shown(page, COMING);
  await expect.poll(() => count(page, 'Still to come')).toBe(3);
  await picture(page, 'arrival-livestock');

  const settings = holdAnswer(app.running, 'settingsPull'); // the last to come
  held.answer();
  await shown(page, /^\d+ (cattle|sheep|cows) so far$/);
  await picture(page, 'arrival-livestock-half');
  await tab(page, 'Money');
  await expect.poll(() => count(page, '—')).toBe(3);
  expect(await count(page, /£/)).toBe(0);
  await picture(page, 'arrival-money-half');
  await tab(page, 'Home');
  await picture(page, 'arrival-home-half');
  settings.answer();

  await page.getByRole('button', { name: /need you today\. See them all\.$/ }).waitFor();
  await picture(page, 'arrival-home-after');
  await tab(page, 'Livestock');
  await shown(page, /^[1-9]\d* cattle$/);
  await picture(page, 'arrival-livestock-after');
  await tab(page, 'Money');
  await shown(page, /receipts filed/);
  await page.getByRole('button', { name: /^Profit & loss.*£/ }).waitFor();
  await picture(page, 'arrival-money-after');
});
