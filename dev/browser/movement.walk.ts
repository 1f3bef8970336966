import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { holdAnswer } from '@/dev/freshHost';
import { writeRecords } from '@/dev/host/records';
import { makeTestHerd } from '@/dev/host/testHerd';
import { addDays, todayIso } from '@/lib/base/days';
import { dayAndYear } from '@/lib/base/when';
import {
  allScreensHere,
  appWithHost,
  comingFrom,
  cutSignal,
  farmCode,
  partnerPhone,
  phoneWithFarm,
  picture,
  press,
  recordOf,
  shown,
  shownExactly,
} from './app';
import { usable } from './axe';
import { passportPhoto, photographPassports } from './passportPhoto';

const farm = makeTestHerd({ today: todayIso(), cattle: 60 });
const app = appWithHost({ testHerd: () => farm });
const steers = farm
  .animals!.filter(({ status, maleType }) => status === 'on_farm' && maleType === 'steer')
  .map(({ tag }) => tag as string);

// Of three steers a test keeps one here; the two others had a long-lasting medicine yesterday.
const held = farm.animals!.flatMap(({ id, tag }) => (steers.slice(5, 8).includes(`${tag}`) ? `${id}` : []));
const today = todayIso();
const doubt = { id: 'test-doubt', testedOn: addDays(today, -7), kind: 'some', result: 'inconclusive' };
farm.tb_tests!.push({ ...doubt, animalIds: JSON.stringify(held.slice(0, 1)), createdAt: today });
const dosed = (animalId: string) => ({
  ...{ id: `test-${animalId}`, animalId, animalTag: '', species: 'cattle', createdAt: today },
  ...{ treatedAt: addDays(today, -1), withdrawalDays: 28, withdrawalEnd: addDays(today, 27) },
  ...{ product: 'Oxytetracycline', batch: 'B1' },
});
farm.treatments!.push(...held.slice(1).map(dosed));

/** The movements of the farm that the cattle register has yet to hear of, as they reached the service host. */
const owed = (kind: string, place = 'Askerdale Mart') =>
  (app.service.db.prepare(`SELECT row FROM records WHERE tbl = 'reports'`).all() as { row: string }[])
    .map(({ row }) => JSON.parse(row))
    .filter((report) => report.kind === kind && report.place === place && !report.reportedAt);

async function beginMovement(page: Page) {
  await recordOf(page, /^Movement/);
  await press(page, 'Next');
}

test('five steers are sold without signal, with a warning of their TB test, and a partner’s phone has it', async () => {
  const page = await phoneWithFarm(app);
  await allScreensHere(page);
  await cutSignal(page);
  await beginMovement(page);
  await press(page, 'Next');
  await page.getByLabel('Where to').fill('Askerdale Mart');
  await usable(page);
  await press(page, 'Next');
  await press(page, 'Type the number or scan the passport');
  for (const tag of steers.slice(0, 5)) {
    await page.getByLabel('Type the tag number').fill(tag.slice(-6));
    await page.getByRole('checkbox', { checked: false }).first().click();
  }
  await shownExactly(page, /^5 picked/);
  await press(page, 'Next');
  await shownExactly(page, '5 of these have no clear TB test in the last 60 days');
  await usable(page);
  await picture(page, 'movement-check');
  await press(page, 'Save — done');
  await page.getByRole('dialog', { name: 'Done' }).waitFor();
  await shownExactly(page, /^Movement recorded\. (?!It goes to BCMS)/); // nobody files it for this farm
  await picture(page, 'movement-done');
  await press(page, 'Done');
  await cutSignal(page, false);
  await expect.poll(() => owed('movement_off').length).toBe(5);

  const partner = await partnerPhone(app);
  await partner.goto('/to-file');
  await shownExactly(partner, /Askerdale Mart/);
  await picture(partner, 'movement-owed');
});

test('cattle in meat withdrawal are sold all the same, with all that speaks against it', async () => {
  const page = await phoneWithFarm(app);
  await allScreensHere(page);
  writeRecords(app.service.db, farmCode(app), 'treatments', [dosed(held[0]!)]); // by another phone, just now
  const others = holdAnswer(app.running, 'pull');
  await beginMovement(page);
  await press(page, 'Next');
  await page.getByLabel('Where to').fill('Askerdale Abattoir');
  await press(page, 'Next');
  await press(page, 'Type the number or scan the passport');
  for (const tag of steers.slice(5, 8)) {
    await page.getByLabel('Type the tag number').fill(tag.slice(-6));
    await page.getByRole('checkbox', { checked: false }).first().click();
  }
  await press(page, 'Next');
  await shownExactly(page, 'Getting the latest records…');
  await picture(page, 'movement-waiting');
  others.answer();
  await shownExactly(page, /^Your TB test of .* was inconclusive$/);
  await shownExactly(page, '2 of these have no clear TB test in the last 60 days');
  await shown(page, `Until ${dayAndYear(addDays(today, 27))}: all of them.`);
  await usable(page);
  await page.getByRole('button', { name: 'Save — done' }).scrollIntoViewIfNeeded();
  await picture(page, 'movement-withdrawal');
  await press(page, 'Save — done');
  await press(page, 'Done');
  await expect.poll(() => owed('movement_off', 'Askerdale Abattoir').length).toBe(3);
});

test('a bought-in group is read off a photo of its passports, and starts a standstill', async () => {
  const page = await phoneWithFarm(app);
  await beginMovement(page);
  await comingFrom(page, 'Askerdale Mart');
  await press(page, 'Type the number or scan the passport');
  // A digit short; the wand reads another after it, and the part waits to be finished.
  await page.getByLabel('Type the tag number').fill('UK11111140000');
  await press(page, 'Next');
  await shown(page, "UK11111140000 isn't a whole tag number.");
  await press(page, 'Typing or scanning · change');
  await press(page, 'Use the EID wand');
  const box = page.locator('input:focus');
  await box.waitFor();
  await page.keyboard.type('826111111500005');
  await page.keyboard.press('Enter');
  await shownExactly(page, '1 coming on');
  expect(await box.inputValue()).toBe('UK11111140000');
  await picture(page, 'movement-part');
  await page.keyboard.type('4');
  await shownExactly(page, '2 coming on');
  await press(page, 'Using the wand · change');
  await press(page, 'Type the number or scan the passport');
  await photographPassports(page, await passportPhoto(page, ['UK111111100001', 'UK111111200002', 'UK111111300003']));
  await press(page, 'OK');
  await shownExactly(page, '5 coming on');
  await usable(page);
  await picture(page, 'movement-coming');
  await press(page, 'Next');
  await press(page, 'All steers');
  await press(page, 'All heifers');
  await press(page, 'All assured');
  await usable(page);
  await picture(page, 'movement-kinds');
  await press(page, 'Next');
  await page.getByLabel('Price per head, £ (optional)').fill('1,150');
  await press(page, 'Next');
  await shownExactly(page, '£1,150 each');
  await picture(page, 'movement-on');
  await press(page, 'Save — done');
  await press(page, 'Done');
  await expect.poll(() => owed('movement_on').length).toBe(5);

  await beginMovement(page);
  await press(page, 'Next');
  await shownExactly(page, /^Standstill until /);
  await picture(page, 'movement-standstill');
});
