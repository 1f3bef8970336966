import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { addDays, todayHere, todayIso } from '@/lib/base/days';
import { allScreensHere, appWithHost, cutSignal, goBack, picture, press, shown, tab } from './app';
import { barriers } from './axe';

const today = todayIso();
const createdAt = new Date().toISOString();
const animal = { species: 'cattle', status: 'on_farm', sex: 'female', breed: 'LIM', groupName: 'Breeding', createdAt };
const cow = { ...animal, femaleType: 'cow', passportAppliedAt: today, dob: addDays(today, -2000) };
const death = { kind: 'death', dueDate: today, reportedAt: today, passportReturnedAt: today, createdAt };
const app = appWithHost({
  testHerd: () => ({
    animals: [
      { ...cow, id: 'cow-1', tag: 'UK 349217 100128' },
      { ...cow, id: 'cow-2', tag: 'UK 349217 200129' },
      { ...cow, id: 'dead', tag: 'UK 349217 300130', status: 'dead' },
    ],
    reports: [{ ...death, id: 'r', animalId: 'dead', animalTag: 'UK 349217 300130', happenedAt: addDays(today, -3) }],
  }),
});

/** Opens a screen as a link to it does. */
async function follow(page: Page, screen: string) {
  await page.waitForTimeout(500); // a browser is still on its way back for a moment after Back was pressed
  await page.evaluate(`tavrelNotices.press({ data: { screen: '${screen}' } })`);
}

async function look(page: Page, name: string) {
  await picture(page, `yard-${name}`);
  // A page without a button is scrolled by keys all the same: the browser sees to that.
  expect((await barriers(page)).filter((barrier) => !barrier.startsWith('scrollable-region'))).toEqual([]);
}

test('without signal a visitor, a service, a TB test and a collector go on record, and show where they are looked for', async () => {
  const page = await app.open('/livestock');
  await shown(page, '2');
  await allScreensHere(page);
  await cutSignal(page);

  await follow(page, '/audit');
  await shown(page, '50%');
  await look(page, 'audit');
  await goBack(page);
  await follow(page, '/visitor-book');
  await shown(page, /^Empty book/);
  await press(page, 'Log a visitor');
  await page.getByLabel('Who').fill('Sam Reed');
  await look(page, 'visitor');
  await page.getByRole('button', { name: 'Into the visitor book' }).dblclick();
  await shown(page, 'Sam Reed');
  await look(page, 'visitor-book');
  expect(await page.getByText('Sam Reed').count()).toBe(1);
  await goBack(page);
  await follow(page, '/audit');
  await shown(page, '67%');
  await goBack(page);

  await follow(page, '/machines');
  await press(page, 'Log a service or job');
  await page.getByLabel('Machine').fill('Loader');
  await page.getByLabel('What was done').fill('Oil change');
  await press(page, /^Next due/);
  await press(page, 'Today');
  await page.getByRole('button', { name: 'Today' }).waitFor({ state: 'hidden' });
  await look(page, 'job');
  await press(page, 'Save the record');
  await shown(page, `due ${todayHere()}`);
  await look(page, 'machines');
  await goBack(page);
  await tab(page, 'Home');
  await shown(page, /^Loader/);

  await follow(page, '/herd?type=beef&view=health&list=tb');
  await shown(page, /^None of the 2 over six weeks/);
  await press(page, 'Record a TB test');
  await press(page, 'Some of them');
  await page.getByLabel('Find a tag').fill('2001');
  await page.getByRole('checkbox', { name: /200129/ }).click();
  await shown(page, '1 ticked');
  await look(page, 'tb-test');
  await press(page, 'Save the test');
  await shown(page, /^1 can move off/);

  await follow(page, '/new/disposal');
  await shown(page, /over 48 months, needs BSE sampling$/);
  await page.getByLabel('Collector', { exact: true }).fill('Marches Fallen Stock');
  await look(page, 'disposal');
  await press(page, 'Save — into the fallen stock record');
  await shown(page, /^1 can move off/);
  await follow(page, '/new/disposal');
  await shown(page, 'Every carcass has its paperwork.');
});
