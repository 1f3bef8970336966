import { readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { makeTestHerd } from '@/dev/host/testHerd';
import { addMonths, todayIso } from '@/lib/base/days';
import { costingPeriods } from '@/lib/dairy/periods';
import { farmYears } from '@/lib/money/periods';
import { appWithHost, cutSignal, goBack, phoneWithFarm, picture, press, shown } from './app';
import { barriers } from './axe';

// Nine years of statements, and two off e-mails to check.
const farm = makeTestHerd({ today: todayIso(), cattle: 60 });
const latest = farm.milk!.slice(0, 36);
const earlier = (row: (typeof latest)[number], years: number) => ({
  ...row,
  id: `${row.id}-${years}`,
  moneyInId: null,
  periodTo: addMonths(String(row.periodTo), -12 * years),
});
farm.milk!.push(...[3, 6].flatMap((years) => latest.map((row) => earlier(row, years))));
const mail = { source: 'email', confirmed: 0, createdAt: new Date().toISOString() };
const { buyer = null, litres = null, gross = null, periodTo = null } = latest[0]!;
farm.milk!.push({ ...mail, id: 'mail-1', buyer, litres, gross, periodTo, paidOn: todayIso() });
farm.milk!.push({ ...mail, id: 'mail-2' });

const READ = 'Read off the email. Check the figures, then save it into the books.';

const app = appWithHost({ testHerd: () => farm });
const [lastMonth, , lastYear] = costingPeriods(farmYears());

/** From the Livestock tab, as a farmer would. */
async function openMilk(page: Page) {
  await press(page, /^Dairy/);
  await press(page, /^Milk statistics/);
  await shown(page, 'Milk price a litre');
}

/** What a press saves among the browser's downloads. */
async function saved(page: Page, button: string) {
  const [file] = await Promise.all([page.waitForEvent('download'), press(page, button)]);
  const path = `dist/walks/${file.suggestedFilename()}`;
  await file.saveAs(path);
  return { name: file.suggestedFilename(), path };
}

test('from the dairy herd to the costings as pages and as a sheet', async () => {
  const page = await phoneWithFarm(app);
  await openMilk(page);
  await picture(page, 'milk');
  expect(await barriers(page)).toEqual([]);
  await page.setViewportSize({ width: 390, height: 2600 });
  await picture(page, 'milk whole');
  await page.setViewportSize({ width: 390, height: 844 });

  const pages = await saved(page, 'Share the PDF');
  expect(pages.name).toBe(`Dairy costings ${lastYear!.from} to ${lastYear!.to}.pdf`);

  // Two periods in quick succession: what is shown and shared is of the last one.
  await press(page, 'Last 3 months');
  await press(page, lastMonth!.label);
  await cutSignal(page);
  const sheet = await saved(page, 'Spreadsheet');
  expect(sheet.name).toBe(`Dairy costings ${lastMonth!.from} to ${lastMonth!.to}.csv`);
  expect(readFileSync(sheet.path, 'utf8')).toContain(`"Litres sold","${litres}"\r\n"Milk value £","${gross}"`);
  await picture(page, 'milk last month');
});

test('a statement off an e-mail is checked into the books, and one is deleted', async () => {
  const page = await phoneWithFarm(app);
  await openMilk(page);
  await press(page, 'Last 3 months');
  await page.getByRole('button', { name: 'Check and add to the books' }).last().click();
  await shown(page, READ);
  await goBack(page);
  await shown(page, 'To check · 2');
  await page.getByRole('button', { name: 'Last 12 months', pressed: true }).waitFor();
  await page.getByRole('button', { name: 'Check and add to the books' }).last().click();
  await shown(page, READ);
  const months = page.getByRole('button', { name: /^[A-Z][a-z]+ \d{4}.* L · / });
  await press(page, 'Save — into the books');
  await shown(page, 'Is that in already?');
  await picture(page, 'milk in already');
  expect(await barriers(page)).toEqual([]);
  await press(page, "It's that one");
  await shown(page, 'To check · 1');

  await months.first().scrollIntoViewIfNeeded();
  await picture(page, 'milk statements');
  const name = (await months.first().textContent())!;
  const twice = await months.filter({ hasText: name.slice(0, 12) }).count();
  await months.first().click({ delay: 800 });
  await shown(page, 'It comes off the books too, on every phone on the farm.');
  await picture(page, 'milk delete');
  await press(page, 'Delete');
  await expect.poll(() => months.filter({ hasText: name.slice(0, 12) }).count()).toBe(twice - 1);
});
