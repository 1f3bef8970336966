import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { SCREENS, withIds } from '@/dev/addresses';
import { makeTestHerd } from '@/dev/host/testHerd';
import { todayIso } from '@/lib/base/days';
import { appWithHost, cutSignal, open, settledPhone, shown } from './app';

const app = appWithHost({ testHerd: () => makeTestHerd({ today: todayIso() }) });

/** These show what the service host alone knows. */
const ASK_THE_HOST = [
  'bcms-login',
  'bills-email',
  'desk',
  'income-tax',
  'income-tax-year',
  'ledger-match',
  'ledgers',
  'referrals',
  'vat',
  'vat-return',
  'year-end',
];
const WITHOUT = /needs signal|no signal(?! needed)|when you have signal|list didn’t load/i;

/** No farmer should ever read that. */
const FAULTY =
  /fell over|this didn’t load|come through yet|undefined|\bNaN\b|\[object|Error:|failed to fetch|network request/i;

test('without signal every screen opens: with its records, or in plain words on what it needs signal for', async () => {
  const page = await settledPhone(app);
  await page.goto('/');
  await shown(page, 'Need you today');
  await cutSignal(page);
  const wrong: string[] = [];
  for (const { address, route } of SCREENS) {
    const name = route.replace(/^\(tabs\)\/(index)?/, '');
    const path = new RegExp(`^/${name.replace('[id]', '[^/]+')}$`);
    await open(page, `/${withIds(app.service, address)}`);
    await expect.poll(() => new URL(page.url()).pathname).toMatch(path);
    if (ASK_THE_HOST.includes(name)) await shown(page, WITHOUT);
    const words = await wordsOn(page);
    if (FAULTY.test(words) || WITHOUT.test(words) !== ASK_THE_HOST.includes(name)) wrong.push(`${address}: ${words}`);
    while (new URL(page.url()).pathname !== '/') await page.goBack();
  }
  expect(wrong).toEqual([]);
});

/** What the screen in front says, once it is drawn and waits for nothing. */
async function wordsOn(page: Page) {
  let words = '';
  const isStill = async () => {
    const before = words;
    words = await page.evaluate(() => document.body.innerText);
    return (
      words === before &&
      words.trim().includes('\n') &&
      !(await page.getByLabel('Loading').filter({ visible: true }).count())
    );
  };
  await expect.poll(isStill, { interval: 150 }).toBe(true);
  return words;
}
