import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { takeForm } from '@/dev/host/agent';
import { recordsOf } from '@/dev/host/play';
import { addDays, todayIso } from '@/lib/base/days';
import { appWithHost, comingFrom, farmCode, goBack, picture, press, shown, shownExactly } from './app';
import { usable } from './axe';
import { othersWrite } from './others';

// What was recorded of an animal by mistake, put right or taken back on its page.

const today = todayIso();
const createdAt = new Date().toISOString();
const [COW, CALF, CAME, PASSING] = ['UK349217100001', 'UK349217200002', 'UK111111100001', 'UK111111200002'];
const born = (days: number) => ({ species: 'cattle', status: 'on_farm', dob: addDays(today, -days), createdAt });
const cow = { ...born(2000), id: 'cow', tag: COW, sex: 'female', femaleType: 'cow', groupName: 'Breeding' };
const calf = { ...born(9), id: 'calf', tag: CALF, damTag: COW, breed: 'LIM', sex: 'female', femaleType: 'heifer' };
const birth = { id: 'birth', animalId: 'calf', type: 'birth', happenedAt: calf.dob, details: 'Born', createdAt };
const passportAppliedAt = addDays(today, -1);
const app = appWithHost({
  testHerd: () => ({
    animals: [cow, { ...calf, groupName: 'Calf' }].map((animal) => ({ ...animal, passportAppliedAt })),
    events: [birth],
  }),
});

async function look(page: Page, name: string) {
  await page.waitForTimeout(300);
  await picture(page, `mistakes-${name}`);
  await usable(page);
}

test('an animal that the wand read in passing comes on, and is taken back after BCMS was told of it', async () => {
  const page = await app.open('/livestock');
  await shown(page, '2 cattle');
  await page.goto('/new/movement');
  await press(page, 'Next');
  await comingFrom(page, 'Askerdale Mart');
  await press(page, 'Use the EID wand');
  await page.getByLabel('Read the tags with the wand').and(page.locator(':focus')).waitFor();
  for (const tag of [CAME, PASSING]) {
    await page.keyboard.type(tag.replace('UK', '826'));
    await page.keyboard.press('Enter');
  }
  await shownExactly(page, '2 coming on');
  await press(page, 'Next');
  await press(page, 'All steers');
  await press(page, 'Next');
  await press(page, 'Next');
  await press(page, 'Save — done');
  await press(page, 'Done');

  const reports = () => recordsOf(app.service, farmCode(app), 'reports');
  await expect.poll(() => reports().length).toBe(2);
  takeForm(app.service, farmCode(app));
  app.service.clock.daysAhead++;
  await page.evaluate(() => globalThis.__tavrelOnChange!());
  await expect.poll(() => reports().every(({ reportedAt }) => reportedAt)).toBe(true);

  await page.goto('/livestock?herd=beef');
  await page.getByLabel('Search by tag number').fill(PASSING.slice(-6));
  await press(page, /^UK 111111 +200002/);
  await press(page, 'Something wrong here?');
  await look(page, 'arrival-page');
  await press(page, 'It never came');
  await look(page, 'arrival-question');
  await press(page, 'Take it back');
  await shownExactly(page, 'Tell BCMS that it never came');
  await look(page, 'arrival-bcms');
  await press(page, 'Later');
  await shownExactly(page, 'Status: moved off');
  await look(page, 'arrival-taken-back');
  await expect.poll(() => reports().map(({ kind }) => kind)).toContain('taken_back');
  await goBack(page);
  await look(page, 'arrival-register');
});

test('a registered calf turns out to be a bull', async () => {
  const page = await app.open('/livestock');
  await shown(page, '2 cattle');
  await page.goto('/animal/calf');
  await press(page, 'Something wrong here?');
  await look(page, 'calf');
  await press(page, 'Male');
  await othersWrite(app, page, 'animals', { ...calf, passportAppliedAt, groupName: 'Youngstock' });
  await shownExactly(page, 'Group: Youngstock');
  await shown(page, 'If BCMS has it wrong too, tell them.');
  await page.getByRole('button', { name: 'Put it right' }).scrollIntoViewIfNeeded();
  await look(page, 'calf-sex');
  await page.getByRole('button', { name: 'Put it right' }).dblclick();
  await shownExactly(page, 'Kind: male');
  await look(page, 'calf-after');
});
