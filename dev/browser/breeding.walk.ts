import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { recordsOf } from '@/dev/host/play';
import { makeTestHerd } from '@/dev/host/testHerd';
import { addDays, todayHere, todayIso } from '@/lib/base/days';
import { dayAndYear, shortDay } from '@/lib/base/when';
import {
  allScreensHere,
  appWithHost,
  cutSignal,
  farmCode,
  goBack,
  partnerPhone,
  phoneWithFarm,
  picture,
  press,
  shown,
} from './app';
import { barriers } from './axe';

const today = todayIso();
const farm = makeTestHerd({ today, cattle: 60 });
const app = appWithHost({ testHerd: () => farm });
const heifer = farm.animals!.find(
  ({ id, femaleType, status, dob }) =>
    femaleType === 'heifer' &&
    status === 'on_farm' &&
    dob! < addDays(today, -365) &&
    !farm.breeding!.some(({ animalId }) => animalId === id),
)!;

async function look(page: Page, name: string) {
  await page.waitForTimeout(400);
  await picture(page, `breeding-${name}`);
  expect(await barriers(page)).toEqual([]);
}

const row = (page: Page, name: RegExp | string) => page.getByRole('button', { name }).filter({ visible: true }).first();

/** Turns one of the date's wheels to that day, month or year. */
async function turn(page: Page, name: string, to: number) {
  const wheel = page.getByLabel(name, { exact: true });
  // A month is spoken by its name.
  const value = async () =>
    Number(await wheel.getAttribute('aria-valuetext')) || Number(await wheel.getAttribute('aria-valuenow'));
  for (let now = await value(); now !== to; now = await value()) {
    await wheel.press(now < to ? 'ArrowUp' : 'ArrowDown');
    await expect.poll(value).not.toBe(now);
  }
}

test('a heifer is served and scanned without signal, and her due day stands on each page and phone', async () => {
  const number = String(heifer.tag).slice(-6);
  const served = addDays(today, -250);
  const due = addDays(served, 283);
  const page = await phoneWithFarm(app);
  await page.goto('/breeding');
  await page.getByText("How breeding's going").waitFor();
  await look(page, 'overview');
  await allScreensHere(page);
  await cutSignal(page);

  await press(page, 'Record breeding');
  await look(page, 'species');
  await press(page, 'Next');
  await look(page, 'what');
  for (let i = 0; i < 3; i++) await press(page, 'Next');
  await look(page, 'which');
  await press(page, 'Type the number or scan the passport');
  await press(page, 'Filters');
  await look(page, 'picking');
  await page.getByLabel('Type the tag number').fill(number);
  await page.getByRole('checkbox').filter({ visible: true }).click();
  await page.getByText('1 picked').waitFor();
  await press(page, 'Next');
  const [year, month, day] = served.split('-').map(Number);
  await press(page, /^Date: /);
  await turn(page, 'Year', year!);
  await turn(page, 'Month', month!);
  await turn(page, 'Day', day!);
  await look(page, 'date');
  await press(page, 'Done');
  await press(page, 'Next');
  await look(page, 'check');
  await press(page, 'Save');
  await press(page, new RegExp(`${number}.*Due ${shortDay(due)}, in 33 days \\(from service\\) · AI`));
  await shown(page, `due about ${dayAndYear(due)} if it held`);

  await press(page, 'Record breeding for her');
  await press(page, 'Next');
  await row(page, /^Scanned/).click();
  await press(page, 'Next');
  await look(page, 'result');
  for (let i = 0; i < 3; i++) await press(page, 'Next');
  await press(page, 'Save');
  await shown(page, `due ${dayAndYear(due)}`);
  await goBack(page);
  const sure = row(page, new RegExp(`${number}.*Due ${shortDay(due)}, in 33 days · AI`));
  await sure.scrollIntoViewIfNeeded();
  await look(page, 'due');
  await cutSignal(page, false);
  const arrived = () =>
    recordsOf(app.service, farmCode(app), 'breeding').filter((one) => one.happenedOn === todayHere());
  await expect.poll(arrived).toHaveLength(1);

  const partner = await partnerPhone(app);
  await partner.goto('/breeding');
  await row(partner, new RegExp(`${number}.*Due ${shortDay(due)}, in 33 days · AI`)).waitFor();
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
    .getByText(`Lambing ${shortDay(addDays(todayHere(), 147))} to`, { exact: false })
    .first()
    .waitFor();
  await look(page, 'sheep-after');
});
