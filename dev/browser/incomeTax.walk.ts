import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { itsaFilingsOf } from '@/dev/host/hmrc/itsaFilings';
import { taxYears } from '@/dev/host/hmrc/taxYears';
import type { Fault } from '@/dev/host/server';
import { makeTestHerd } from '@/dev/host/testHerd';
import { todayIso } from '@/lib/base/days';
import { periodWords } from '@/lib/books/dateWords';
import { appWithHost, cutSignal, farmCode, goBack, phoneWithFarm, picture, press, shown, tab } from './app';
import { barriers } from './axe';

const today = todayIso();
const farm = makeTestHerd({ today, cattle: 60 });
const app = appWithHost({ testHerd: () => farm });
const [year] = taxYears(today, today);
const lastQuarter = new RegExp(`^${periodWords(year!.quarters[0]!.start, year!.end)}`);

/** What HMRC was told, by what it was. */
const filed = (what: string) =>
  itsaFilingsOf(app.service, farmCode(app)).filter((filing) => filing.what.startsWith(what));

/** What befalls requests of that kind on their way; a browser by itself sends one again whose connection broke. */
const befalls = (action: string, fault?: Fault) =>
  (app.running.fault = (_, asked) => (asked === action ? fault : undefined));

async function signIn(page: Page) {
  await page.goto('/income-tax');
  await page.getByLabel('National Insurance number').fill('qq123456c');
  await picture(page, 'tax-number');
  await press(page, 'Save');
  await shown(page, /^Sign in to HMRC with your own/);
  await picture(page, 'tax-sign-in');
  const opened = page.waitForEvent('popup');
  await press(page, 'Sign in to HMRC');
  await (await opened).getByText('Let Tavrel send returns').click();
  await shown(page, 'Quarterly updates');
}

/** Sends the step whose button is next in line. */
async function sendStep(page: Page, what: string) {
  await page.getByRole('button', { name: 'Send to HMRC' }).first().click();
  await expect.poll(() => filed(what)).toHaveLength(1);
  await page.getByText('Sending…').waitFor({ state: 'hidden' });
}

/** Pictures of a page from its top to its foot. */
async function pictures(page: Page, name: string) {
  const texts = page.getByRole('heading').filter({ visible: true });
  for (let i = 0; i < (await texts.count()); i += 2) {
    await texts.nth(i).evaluate((text) => text.scrollIntoView({ block: 'start' }));
    await picture(page, `${name}-${i / 2}`);
  }
}

test('a tax year from its last update to the return, with answers that get lost', async () => {
  const page = await phoneWithFarm(app);
  await tab(page, 'Money');
  await press(page, /^Profit & loss/);
  await shown(page, /so far this tax year/); // all records are here by then
  await signIn(page);
  await page.goto('/books');
  await press(page, /^Income Tax/);
  await shown(page, 'Quarterly updates');
  await picture(page, 'tax');
  expect(await barriers(page)).toEqual([]);

  await press(page, lastQuarter);
  await shown(page, /^Profit, /);
  await picture(page, 'tax-quarter');
  befalls('itsaSubmit', 'lost');
  await press(page, 'Send to HMRC');
  await shown(page, 'Not sent');
  await press(page, 'OK');
  expect(filed('update')).toEqual([]);
  befalls('itsaSubmit', 'reply lost');
  await press(page, 'Send to HMRC');
  await shown(page, 'Sent to HMRC');
  await picture(page, 'tax-quarter-sent');
  await press(page, 'OK');
  expect(filed('update')).toHaveLength(1);

  await press(page, 'Year end and tax return');
  await shown(page, 'Last quarterly update');
  await pictures(page, 'tax-year');
  expect(await barriers(page)).toEqual([]);
  await press(page, 'Confirm traditional accounts');
  await expect.poll(() => filed('accounting')).toHaveLength(1);
  await page.getByText('Sending…').waitFor({ state: 'hidden' });
  await sendStep(page, 'periods');
  await sendStep(page, 'adjustments');

  // What is typed stays while the year is asked about anew.
  const losses = page.getByLabel('Farm losses from earlier years not used yet');
  await losses.fill('1,250');
  await goBack(page);
  await shown(page, 'Not saved yet');
  await press(page, 'Stay');
  await press(page, 'Open the year-end pack ›');
  await goBack(page);
  await press(page, 'Only the farm');
  await expect.poll(() => filed('otherIncome')).toHaveLength(1);
  await sendStep(page, 'losses');
  expect(JSON.parse(filed('losses')[0]!.body)).toMatchObject({ broughtForward: 1250 });
  await sendStep(page, 'refunded');

  await press(page, 'Work out the tax');
  await shown(page, 'Total to pay');
  await page.getByRole('checkbox').click();
  await picture(page, 'tax-worked-out');
  befalls('itsaFinal', 'lost');
  await press(page, 'Send my tax return');
  await shown(page, 'Not sent');
  await press(page, 'OK');
  expect(filed('return')).toEqual([]);
  befalls('itsaFinal', 'reply lost');
  await press(page, 'Send my tax return');
  await shown(page, /tax return has gone to HMRC/);
  await press(page, 'OK');
  await shown(page, /^Sent .* You can change it/);
  await picture(page, 'tax-return-sent');
  expect(filed('return')).toHaveLength(1);
  await goBack(page);
  await shown(page, 'Declared');
});

test('in a small phone’s large text, and without signal', async () => {
  const page = await phoneWithFarm(app);
  await signIn(page);
  await page.setViewportSize({ width: 360, height: 640 });
  const look = async (name: string) => {
    await pictures(page, `tax-small-${name}`);
    const style = await page.addStyleTag({ content: 'html { text-size-adjust: 200% }' });
    await pictures(page, `tax-large-${name}`);
    await style.evaluate((tag) => (tag as unknown as { remove: () => void }).remove());
  };
  await press(page, lastQuarter);
  await shown(page, /^Profit, /);
  await look('quarter');
  await press(page, 'Send to HMRC');
  await press(page, 'OK');
  await press(page, 'Year end and tax return');
  await shown(page, 'Last quarterly update');
  await look('year');
  await cutSignal(page);
  await press(page, 'Only the farm');
  await shown(page, 'Needs signal. Nothing was sent.');
  await press(page, 'OK');
  await picture(page, 'tax-no-signal');
  expect(filed('otherIncome')).toEqual([]);
});
