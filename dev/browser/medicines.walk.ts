import { readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { makeTestHerd } from '@/dev/host/testHerd';
import { todayIso } from '@/lib/base/days';
import { appWithHost, phoneWithFarm, picture, press, shown } from './app';
import { barriers } from './axe';

const farm = makeTestHerd({ today: todayIso(), cattle: 60 });
const app = appWithHost({ testHerd: () => farm });

/** The screen as it stands can be used by everyone, and has pictures to look at. */
async function look(page: Page, name: string) {
  for (const width of [390, 360]) {
    await page.setViewportSize({ width, height: 780 });
    await page.waitForTimeout(200);
    await picture(page, `medicines-${name}-${width}`);
  }
  expect(await barriers(page)).toEqual([]);
}

test('what a bottle was is put down when it’s bought, and picked when it goes', async () => {
  app.host = undefined;
  const page = await app.open('/medicine-book');
  await shown(page, 'Nothing in the book yet.');
  await look(page, 'no-book');
  await page.goto('/antibiotic-collation');
  await shown(page, 'No treatments recorded in these dates.');
  await look(page, 'no-collation');
  await page.goto('/new/medicine-disposal');
  await shown(page, 'Where did it go?');
  await look(page, 'no-purchases');

  await page.goto('/new/medicine-purchase');
  await page.getByLabel('Name of medicine').fill('Fluke drench');
  await page.getByLabel('Batch number').fill('b2241');
  await press(page, /^Expiry date/);
  await press(page, 'Done');
  await page.getByLabel('Supplier').scrollIntoViewIfNeeded();
  await look(page, 'bought');
  await press(page, /^Save/);
  await page.getByRole('tab', { name: 'Home' }).waitFor();

  await page.goto('/new/medicine-disposal');
  await press(page, /^Fluke drench\s*batch B2241/);
  await press(page, 'Clinical waste collection');
  await press(page, 'Somewhere else');
  await page.keyboard.type('Back to Ann');
  await look(page, 'gone');
  await press(page, /^Save/);
  await page.getByRole('tab', { name: 'Home' }).waitFor();
});

test('the book goes to the assessor, and the year’s antibiotics to the vet', async () => {
  const page = await phoneWithFarm(app);
  await page.goto('/medicine-book');
  const spreadsheet = page.waitForEvent('download');
  await press(page, 'Export for the assessor');
  const file = await spreadsheet;
  expect(file.suggestedFilename()).toBe(`Tavrel-medicine-book-${todayIso()}.csv`);
  expect(readFileSync(await file.path(), 'utf8').split('\n')).toHaveLength(farm.treatments!.length + 1);
  await look(page, 'book');

  await page.goto('/new/medicine-disposal');
  await shown(page, 'Which medicine?');
  await look(page, 'purchases');

  await page.goto('/antibiotic-collation');
  await shown(page, 'Which of these are antibiotics?');
  await look(page, 'collation');
  const pdf = page.waitForEvent('download');
  await press(page, 'Send to the vet');
  expect((await pdf).suggestedFilename()).toBe(`Antibiotic Collation ${todayIso()}.pdf`);
  await page.getByText('Not antibiotics').scrollIntoViewIfNeeded();
  await look(page, 'collation-end');
});

test('a dose is worked out while the farmer types', async () => {
  const page = await app.open('/calculator');
  await page.getByLabel("Animal's weight, kg").fill('1,200');
  await page.getByLabel('Dose rate from the label, ml').fill('2,5');
  await press(page, 'per 50kg');
  await shown(page, '60 ml');
  await look(page, 'dose');
  const heights = (await page.getByText(/^per \d+kg$/).all()).map(async (label) => (await label.boundingBox())!.height);
  expect(new Set(await Promise.all(heights)).size).toBe(1); // each on one line, also on a narrow phone
});
