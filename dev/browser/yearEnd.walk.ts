import { mkdirSync, writeFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { makePdf } from '@/dev/host/pdf';
import { makeTestHerd } from '@/dev/host/testHerd';
import { todayIso } from '@/lib/base/days';
import { appWithHost, cutSignal, goBack, phoneWithFarm, picture, press } from './app';
import { barriers } from './axe';

const app = appWithHost({ testHerd: () => makeTestHerd({ today: todayIso(), cattle: 60 }) });

async function openPack(page: Page) {
  await page.goto('/books');
  await press(page, /^Year-end pack/);
  await page.getByLabel('Account', { exact: true }).first().waitFor();
}

/** The whole page, however long, as it stands on a phone of that width. */
async function wholePage(page: Page, name: string, width = 390, height = 4600) {
  await page.setViewportSize({ width, height });
  await picture(page, `yearEnd ${name} ${width}`);
  await page.setViewportSize({ width: 390, height: 844 });
}

test('a farmer fills in the year, and the accountant gets it as pages', async () => {
  const page = await phoneWithFarm(app);
  await page.context().addInitScript(() => {
    window.print = () => {
      Object.assign(top!, { printed: document.documentElement.outerHTML });
      dispatchEvent(new Event('afterprint'));
    };
  });
  await openPack(page);
  await picture(page, 'yearEnd opened');
  expect(await barriers(page)).toEqual([]);
  const fill = (label: string, text: string) => page.getByLabel(label, { exact: true }).last().fill(text);
  await fill('Account', 'Current account');
  await fill('Balance', '-12,345.67');
  await press(page, '＋ Another account');
  await fill('Account', 'Savings');
  await fill('Balance', '8000');
  await fill('Loan', 'Tractor on HP');
  await fill('Owed', '31,250.50');
  for (const box of await page.getByPlaceholder('£ a head').all()) await box.fill('850');
  await fill('Worth, all together', '6400');
  await fill("All stock a year before (from last year's accounts)", '45 000');
  await fill('What', 'Grain store and sheep shed');
  await fill('Worth', '125000');
  await fill('Pickup %', '30');
  await press(page, 'Save and work it out');
  await page.getByText(/^Saved\. /).waitFor();
  await picture(page, 'yearEnd saved');
  await page.reload();
  await page.getByLabel('Account', { exact: true }).first().waitFor();
  expect(await page.getByLabel('Balance').first().inputValue()).toBe('-12345.67');
  await press(page, 'Ask Tovo to read it');
  await page.getByText(/^• Are all bills in/).waitFor();
  await wholePage(page, 'filled in');
  await wholePage(page, 'filled in', 360);
  await page.addStyleTag({ content: 'html { text-size-adjust: 200% }' });
  await wholePage(page, 'large', 390, 8000);
  await wholePage(page, 'large', 360, 8000);
  const isCut = (box: { scrollWidth: number; clientWidth: number }) => box.scrollWidth > box.clientWidth;
  for (const amount of ['Balance', 'Owed', 'Worth'])
    expect(await page.getByLabel(amount, { exact: true }).first().evaluate(isCut)).toBe(false);

  const file = page.waitForEvent('download');
  await press(page, 'Save or send the PDF');
  expect((await file).suggestedFilename()).toMatch(/^Year-end pack to \d{4}-04-05 \d{4}-\d\d-\d\d\.pdf$/);
  await press(page, 'Print it');
  const printed = await page.waitForFunction(() => (window as { printed?: string }).printed);
  const pack = (await printed.jsonValue())!;
  expect(pack).toContain('Tractor on HP');
  mkdirSync('dist/walks', { recursive: true });
  writeFileSync('dist/walks/yearEnd.pdf', await makePdf(pack)); // to look at
});

test('without signal nothing that was typed is lost', async () => {
  const page = await phoneWithFarm(app);
  await openPack(page);
  await page.getByLabel('Worth, all together').fill('6400');
  await cutSignal(page);
  await press(page, 'Save and work it out');
  await page.getByText('Needs signal. Your answers are still on this screen.').waitFor();
  await picture(page, 'yearEnd no signal');
  await press(page, 'OK');
  await goBack(page);
  await picture(page, 'yearEnd leaving');
  await press(page, 'Stay');
  await cutSignal(page, false);
  expect(await page.getByLabel('Worth, all together').inputValue()).toBe('6400');
  await press(page, 'Save and work it out');
  await page.getByText(/^Saved\. /).waitFor();
  await goBack(page);
  await page.getByText('Profit & loss').first().waitFor();
});
