import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { recordsOf } from '@/dev/host/play';
import { addDays, todayIso } from '@/lib/base/days';
import type { pressNotice } from '@/lib/device/keptNotices';
import {
  allScreensHere,
  appWithHost,
  comingFrom,
  cutSignal,
  farmCode,
  goBack,
  picture,
  press,
  recordOf,
  shown,
  shownExactly,
  tab,
} from './app';
import { usable } from './axe';

const app = appWithHost();
const today = todayIso();
const onFarm = { species: 'cattle', status: 'on_farm', breed: 'LIM', createdAt: new Date().toISOString() };
const COW = 'UK 349217 100128';
declare const tavrelNotices: { press: typeof pressNotice };
const CALF = `Untagged calf — dam ${COW}`;

const herd = () => ({
  animals: [
    {
      ...onFarm,
      id: 'test-cow',
      tag: COW,
      dob: addDays(today, -2000),
      sex: 'female',
      femaleType: 'cow',
      groupName: 'Breeding',
      passportAppliedAt: addDays(today, -1990),
    },
    { ...onFarm, id: 'test-calf', tag: '', damTag: COW, dob: addDays(today, -2), sex: 'male', groupName: 'Calf' },
  ],
});

/** Has the wand read the cow into the box in front. */
async function readCow(page: Page) {
  await press(page, 'Use the EID wand');
  await page.getByLabel('Read the tags with the wand').and(page.locator(':focus')).waitFor();
  await page.keyboard.type('826349217100128');
  await page.keyboard.press('Enter');
}

async function recordHerDeath(page: Page) {
  await recordOf(page, /^Death/);
  await readCow(page);
  await page.getByText(`✓ ${COW} picked`).waitFor();
}

test('a dead cow owes a report and her collector is rung; a calf dead before its tag owes nothing', async () => {
  app.service.testHerd = herd;
  const page = await app.open();
  await page.getByText('Test herd: made-up animals, never sent to BCMS').waitFor();
  await allScreensHere(page);
  await cutSignal(page);
  const dialled: string[] = [];
  const browser = await page.context().newCDPSession(page);
  browser.on('Page.frameRequestedNavigation', ({ url }) => dialled.push(url));
  await browser.send('Page.enable');

  // The calf has no number of its own: its mother's finds it, and she isn't taken for it.
  await recordOf(page, /^Death/);
  await press(page, 'Type the number or scan the passport');
  await page.getByLabel('Type the tag number').pressSequentially('0128');
  await usable(page);
  await picture(page, 'death-search');
  await page.getByRole('checkbox', { name: CALF }).click();
  await page.getByText('1 picked').waitFor();
  await usable(page);
  await picture(page, 'death-picked');
  await press(page, 'Next');
  await press(page, 'Next');
  await page.getByText(CALF).filter({ visible: true }).waitFor();
  // The phone shows a notice just then: the screen that it opens stays, and the wizard has gone when that is left.
  await page.getByRole('button', { name: 'Save — done' }).evaluate((save: HTMLElement) => {
    save.click();
    void tavrelNotices.press({ id: '', title: '', body: '', data: { screen: '/visitor-book' } });
  });
  await press(page, 'Log a visitor');
  await goBack(page);
  await goBack(page);
  await tab(page, 'Home');
  await page.getByText('Nothing needs you today.').waitFor();
  await picture(page, 'death-home-calf');

  // The cow is read by the wand.
  await recordHerDeath(page);
  await usable(page);
  await picture(page, 'death-wand');
  await press(page, 'Next');
  await press(page, 'Next');
  await page.getByLabel('Their phone number').fill('01632 960-001');
  await usable(page);
  await picture(page, 'death-check');
  await press(page, 'Save — done');
  await page.getByText('It needs collecting within 7 days. 01632 960-001').waitFor();
  await press(page, 'Ring now');
  await expect.poll(() => dialled).toContain('tel:01632960001');
  await tab(page, 'Home');
  await page.getByText(/^1 to tell BCMS/).waitFor();
  await picture(page, 'death-home-cow');
});

test('a cow called dead by mistake is taken back on her page, and her death after all that day reaches the service host', async () => {
  app.service.testHerd = herd;
  const page = await app.open();
  await page.getByText('Test herd: made-up animals, never sent to BCMS').waitFor();
  const owed = () =>
    recordsOf(app.service, farmCode(app), 'reports').flatMap(({ id, reportedAt }) => (reportedAt ? [] : id));
  const save = async () => {
    await press(page, 'Next');
    await press(page, 'Next');
    await press(page, 'Save — done');
    await tab(page, 'Home');
    await shown(page, /^1 to tell BCMS/);
  };
  await recordHerDeath(page);
  await save();
  await expect.poll(owed).toEqual(['test-cow-death']);

  // She stands in the yard: the farmer would have her come on again.
  await recordOf(page, /^Movement/);
  await press(page, 'Next');
  await comingFrom(page, 'Top field');
  await readCow(page);
  await shownExactly(page, `${COW} is down as dead`);
  await usable(page);
  await picture(page, 'mistake-arrival');
  await press(page, 'It isn’t dead');
  await shownExactly(page, 'Status: dead');
  await press(page, 'Something wrong here?');
  await usable(page);
  await picture(page, 'mistake-page');
  await press(page, 'It isn’t dead');
  await page.getByRole('dialog', { name: 'It isn’t dead?' }).waitFor();
  await picture(page, 'mistake-question');
  await press(page, 'Take it back');
  await shownExactly(page, 'Status: on farm');
  await picture(page, 'mistake-taken-back');
  await expect.poll(owed).toEqual([]);
  await goBack(page);
  await shownExactly(page, 'Which cattle?');
  await press(page, 'Back');
  expect(await page.getByLabel('Where from').inputValue()).toBe('Top field');
  for (let step = 0; step < 3; step++) await goBack(page);
  await tab(page, 'Home');
  await page.getByText(/^1 to tell BCMS/).waitFor({ state: 'hidden' });

  await recordHerDeath(page);
  await save();
  await expect.poll(owed).toEqual(['test-cow-death-2']);
  await picture(page, 'mistake-dead-after-all');
});
