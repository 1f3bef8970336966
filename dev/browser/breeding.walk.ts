import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { makeTestHerd } from '@/dev/host/testHerd';
import { addDays, todayIso } from '@/lib/base/days';
import { dayAndYear, shortDay } from '@/lib/base/when';
import { appWithHost, phoneWithFarm, picture, press } from './app';
import { barriers } from './axe';

const today = todayIso();
const farm = makeTestHerd({ today, cattle: 60 });
const app = appWithHost({ testHerd: () => farm });

async function look(page: Page, name: string) {
  await page.waitForTimeout(400);
  await picture(page, `breeding-${name}`);
  expect(await barriers(page)).toEqual([]);
}

const row = (page: Page, name: RegExp | string) => page.getByRole('button', { name }).filter({ visible: true }).first();

test('a cow is scanned in calf, and her due day stands on the breeding page and on her own', async () => {
  const page = await phoneWithFarm(app);
  await page.goto('/breeding');
  await page.getByText("How breeding's going").waitFor();
  await look(page, 'overview');
  await row(page, 'Record breeding').click();
  await look(page, 'species');
  await press(page, 'Next');
  await look(page, 'what');
  await row(page, /^Scanned/).click();
  await press(page, 'Next');
  await page.getByLabel('How far in calf, weeks (optional)').fill('36');
  await look(page, 'result');
  await press(page, 'Next');
  await look(page, 'which');
  await press(page, 'Type the number or scan the passport');
  await press(page, 'Filters');
  await row(page, 'Cow').click();
  await look(page, 'picking');
  const cow = page.getByRole('checkbox').filter({ visible: true }).first();
  const tag = (await cow.textContent())!.match(/\d{6}$|\d{6}(?=\D)/g)!.at(-1)!;
  await cow.click();
  await press(page, 'Next');
  await look(page, 'date');
  await press(page, 'Next');
  await look(page, 'check');
  await press(page, 'Save');
  await page.getByText("How breeding's going").waitFor();
  const due = addDays(today, 283 - 36 * 7);
  const line = row(page, new RegExp(`${tag}.*Due ${shortDay(due)}, in 31 days`));
  await line.scrollIntoViewIfNeeded();
  await look(page, 'due');
  await line.click();
  await page
    .getByText(`due ${dayAndYear(due)}`)
    .first()
    .waitFor();
});

test('some of the ewes go to the ram under a name of their own', async () => {
  const page = await phoneWithFarm(app);
  await page.goto('/breeding?herd=sheep');
  await row(page, 'Record breeding').waitFor();
  await look(page, 'sheep');
  await row(page, 'Record breeding').click();
  await press(page, 'Next');
  await look(page, 'ewes');
  await row(page, /^Breeding ewes · |^Ewes · /).click();
  await press(page, 'Next');
  await press(page, 'Just some');
  await page.getByPlaceholder('30').fill('12');
  await page.getByText(/^The other \d+ stay as/).waitFor();
  await look(page, 'going');
  for (let i = 0; i < 3; i++) await press(page, 'Next');
  await look(page, 'sheep-check');
  await press(page, 'Save');
  await page
    .getByText(`Lambing ${shortDay(addDays(today, 147))} to`, { exact: false })
    .first()
    .waitFor();
  await look(page, 'sheep-after');
});
