import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { makeTestHerd } from '@/dev/host/testHerd';
import { todayIso } from '@/lib/base/days';
import { appWithHost, phoneWithFarm, press } from './app';

const farm = makeTestHerd({ today: todayIso(), cattle: 60 });
const app = appWithHost({ testHerd: () => farm });
const cow = farm.animals!.find(({ femaleType, status }) => femaleType === 'cow' && status === 'on_farm')!;

const box = async (what: Locator) => (await what.filter({ visible: true }).first().boundingBox())!;
const wide = (page: Page, width: number) => page.setViewportSize({ width, height: 800 });
const enlarge = (page: Page) => page.addStyleTag({ content: 'html { text-size-adjust: 200% }' });

test('a narrow phone keeps each row on its line, also the head of an animal’s page; its tag stays whole', async () => {
  const page = await phoneWithFarm(app);
  await wide(page, 360);
  await page.goto('/herd?type=beef&view=health');
  const title = await box(page.getByText('TB test', { exact: true }));
  const value = await box(page.getByText(/can’t move$/));
  expect(value.y).toBeLessThan(title.y + title.height);
  const arrow = await box(page.getByLabel('Go back'));
  expect(Math.min(arrow.width, arrow.height)).toBeGreaterThanOrEqual(54);

  await page.goto(`/animal/${cow.id}`);
  const tag = page.getByText(String(cow.tag), { exact: true }).last();
  const details = page.getByRole('heading', { name: 'Details' });
  await details.waitFor();
  const line = await box(tag);
  expect((await box(details)).y - line.y).toBeLessThan(110); // nothing stands between them
  await enlarge(page);
  expect((await box(tag)).height).toBe(line.height);
});

test('a wide window keeps the page’s width under the dates and the picked animals; a title shows whole', async () => {
  const page = await phoneWithFarm(app);
  await wide(page, 1000);
  await page.goto('/new/note');
  await press(page, 'Save — done');
  await press(page, 'OK');
  const focused = () => page.evaluate(() => document.activeElement?.textContent);
  await expect.poll(focused).toBe('Save — done');
  await press(page, /^Date: /);
  expect((await box(page.getByRole('button', { name: 'Done' }))).x).toBeGreaterThan(160);

  await page.goto('/livestock?focus=needsType');
  await page.getByRole('checkbox').first().click();
  expect((await box(page.getByText('Put 1 into'))).x).toBeGreaterThan(160);
  await wide(page, 360);
  await enlarge(page);
  const heading = page.getByRole('heading', { name: /^Cattle to mark/ });
  expect(await heading.evaluate((text) => text.scrollHeight - text.clientHeight)).toBeLessThan(3);
});

test('enlarged text on a narrow phone breaks no word of “Photograph it”, and the referral link stays in its card', async () => {
  const page = await phoneWithFarm(app);
  await wide(page, 360);
  await page.goto('/money');
  const title = page.getByText('Photograph it');
  const line = await box(title);
  await enlarge(page);
  expect((await box(title)).height).toBeLessThan(line.height * 2.5); // twice as large, still on one line

  await page.goto('/referrals');
  const share = page.getByRole('button', { name: 'Share my link' });
  await share.waitFor();
  await enlarge(page);
  expect((await box(page.getByText(/^tavrel\.example\/r\//))).width).toBeLessThanOrEqual((await box(share)).width);
});
