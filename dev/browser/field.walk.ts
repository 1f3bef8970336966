import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { makeTestHerd } from '@/dev/host/testHerd';
import { addDays, todayHere, todayIso } from '@/lib/base/days';
import { shortDay } from '@/lib/base/when';
import { appWithHost, cutSignal, goBack, partnerPhone, phoneWithFarm, picture, press, shown } from './app';

const today = todayIso();
const farm = makeTestHerd({ today, cattle: 60 });
const field = farm.fields!.find(({ landUse, hazards }) => landUse === 'grazing' && hazards)!;
const app = appWithHost({ testHerd: () => farm });

async function openField(page: Page) {
  await page.goto(`/field?id=${field.id}`);
  await shown(page, 'Change outline');
}
/** Has a phone fetch what others wrote, as it does after any save. */
const fetchNews = (page: Page) => page.evaluate(() => globalThis.__tavrelOnChange!());
const box = (page: Page, label: string) => page.getByLabel(label, { exact: true });

test('a spray without signal closes the field to stock, a soil test says that it wants lime, and others see both', async () => {
  const page = await phoneWithFarm(app);
  await openField(page);
  await picture(page, 'field');
  await cutSignal(page);
  await press(page, 'Sprayed');
  await box(page, 'Product (and MAPP no.)').fill('MCPA, MAPP 12345');
  await box(page, 'Keep stock out (days)').fill('400');
  await picture(page, 'field-spray');
  await press(page, 'Save');
  await shown(page, 'Put it in days — it’s on the label.');
  await press(page, 'OK');
  await box(page, 'Keep stock out (days)').fill('14');
  await press(page, 'Save');
  const until = shortDay(addDays(todayHere(), 14));
  await page.getByRole('button', { name: `Keep stock out until (optional): ` }).filter({ hasText: until }).waitFor();

  await press(page, 'Soil test');
  await box(page, 'pH').fill('5,2');
  await box(page, 'K index').fill('2 -');
  await picture(page, 'field-soil');
  await press(page, 'Save');
  await shown(page, /· pH 5.2 · K 2-/);
  await shown(page, /It needs lime/);
  await picture(page, 'field-history');

  await cutSignal(page, false);
  await fetchNews(page);
  const partner = await partnerPhone(app);
  await openField(partner);
  await shown(partner, /MCPA, MAPP 12345/);
  await shown(partner, /It needs lime/);

  // Both change the field at once, then the other phone deletes it.
  await box(page, 'Notes').fill('Soft after rain');
  await box(partner, 'Name').fill('The Vicarage');
  await press(partner, 'Save changes');
  await partner.getByText('Save changes').waitFor({ state: 'hidden' });
  await expect
    .poll(async () => {
      await fetchNews(page);
      return box(page, 'Name').inputValue();
    })
    .toBe('The Vicarage');
  expect(await box(page, 'Notes').inputValue()).toBe('Soft after rain');
  await press(page, 'Save changes');
  await page.getByText('Save changes').waitFor({ state: 'hidden' });
  await expect
    .poll(async () => {
      await fetchNews(partner);
      return box(partner, 'Notes').inputValue();
    })
    .toBe('Soft after rain');
  expect(await box(partner, 'Name').inputValue()).toBe('The Vicarage');

  await press(partner, 'Delete field');
  await picture(partner, 'field-delete');
  await press(partner, 'Delete');
  await expect
    .poll(async () => {
      await fetchNews(page);
      return page.getByText(/^This field isn’t on your map any more/).count();
    })
    .toBe(1);
  await picture(page, 'field-gone');
});

test('a new hazard is marked on the map; a record goes with a long press; Back leads here from everywhere', async () => {
  const page = await phoneWithFarm(app);
  await openField(page);
  await press(page, '+ Wet spot');
  await press(page, 'Mark on map: Wet spot');
  await shown(page, 'Tap where the wet spot is');
  await page.waitForTimeout(1000);
  await picture(page, 'field-marking');
  await page.touchscreen.tap(200, 400);
  await press(page, 'Save');
  await page.getByRole('button', { name: 'Move: Wet spot', exact: true }).waitFor();
  await picture(page, 'field-marked');

  const records = page.getByRole('button', { name: /^Fertiliser · 125 kg\/ha/ });
  await records.first().waitFor();
  const before = await records.count();
  await records.first().click({ delay: 800 });
  await shown(page, 'Delete this record?');
  await picture(page, 'field-record');
  await press(page, 'Delete');
  await expect.poll(() => records.count()).toBe(before - 1);

  await box(page, 'Notes').fill('Never saved');
  for (const way of [
    "Fence it — what's needed",
    'Move stock here',
    'Send a contractor a job here',
    'Show where the gate is',
    'Change outline',
  ]) {
    await press(page, way);
    await page.waitForURL((url) => url.pathname !== '/field');
    await goBack(page);
    await shown(page, 'Change outline');
    expect(await box(page, 'Notes').inputValue()).toBe('');
  }

  // What was only typed isn't lost to a Back by mistake, and asks no more once its field is deleted.
  await box(page, 'Notes').fill('Typed only');
  await goBack(page);
  await shown(page, 'Not saved yet');
  await press(page, 'Stay');
  expect(await box(page, 'Notes').inputValue()).toBe('Typed only');
  await press(page, 'Delete field');
  await press(page, 'Delete');
  await page.waitForURL((url) => url.pathname !== '/field');
});
