import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { outboxOf } from '@/dev/host/outbox';
import { makeTestHerd } from '@/dev/host/testHerd';
import { todayIso } from '@/lib/base/days';
import { appWithHost, partnerPhone, phoneWithFarm, picture, press } from './app';
import { barriers } from './axe';
import { photograph, photoOf } from './photo';

const app = appWithHost({ testHerd: () => makeTestHerd({ today: todayIso(), cattle: 60 }) });

const SECTIONS = ['Livestock settings', 'Invoice details', 'VAT and tax', 'Staff'];

async function openSettings(page: Page) {
  await page.goto('/more');
  await press(page, /^Farm settings/);
  await page.getByLabel('Farm name').waitFor();
}

async function save(page: Page) {
  await press(page, 'Save');
  await page.getByLabel('Farm name').waitFor({ state: 'hidden' }); // stored by then
}

const fetchNews = (page: Page) => page.evaluate(() => globalThis.__tavrelOnChange!());
const value = (page: Page, label: string) => page.getByLabel(label).inputValue();

/** How large the picture is that the service host keeps under that setting. */
async function sizeOf(page: Page, key: string) {
  const kept = () => app.service.db.prepare('SELECT value FROM settings WHERE key = ?').get(key);
  await expect.poll(kept).toMatchObject({ value: expect.stringMatching(/^data:image\/jpeg;base64,/) });
  return page.evaluate(
    async (src) => {
      const image = Object.assign(new Image(), { src });
      await image.decode();
      return [image.naturalWidth, image.naturalHeight, src.length < 400_000];
    },
    (kept() as { value: string }).value,
  );
}

test('two phones change the settings at once, and the farm’s papers carry both changes', async () => {
  const page = await phoneWithFarm(app);
  await openSettings(page);
  await press(page, 'Invoice details');
  const photo = await photoOf(page, '<body style="background: linear-gradient(green 50%, gold 50%)">');
  await photograph(page, photo, 'Add your logo');
  await page.getByText('Change the logo').waitFor();
  await photograph(page, photo, 'Add a picture across the top');
  await page.getByText('Change the picture').waitFor();
  await picture(page, 'settings-badge');
  await save(page);
  expect(await sizeOf(page, 'businessLogo')).toEqual([512, 512, true]);
  expect(await sizeOf(page, 'businessBanner')).toEqual([1600, 500, true]);

  const partner = await partnerPhone(app);
  for (const phone of [page, partner]) await openSettings(phone);
  await partner.getByLabel('Farm name').fill('Dale Farm');
  await press(page, 'Invoice details');
  await page.getByLabel(/^Trading name/).fill('Dale Contracting');
  await press(page, 'Remove the logo');
  await Promise.all([save(partner), save(page)]);
  for (const phone of [page, partner]) {
    await openSettings(phone);
    await press(phone, 'Invoice details');
    await expect
      .poll(
        async () => (
          await fetchNews(phone),
          [await value(phone, 'Farm name'), await value(phone, 'Trading name (goes on your invoices)')]
        ),
      )
      .toEqual(['Dale Farm', 'Dale Contracting']);
    await phone.getByText('Add your logo').waitFor();
    await phone.getByText('Change the picture').waitFor();
  }

  await page.goto('/register');
  await press(page, 'Print the register');
  await page.frameLocator('#printed-page').getByText('Dale Farm').first().waitFor({ state: 'attached' });
  const lines = [{ description: 'Baling', qty: 1, unit: 'job', rate: 50, vatPct: 20 }];
  const draft = JSON.stringify({ customerName: 'Ned', customerEmail: 'ned@example.com', lines });
  await partner.goto(`/new/invoice?step=7&draft=${encodeURIComponent(draft)}`);
  await press(partner, /^Send it/);
  await expect
    .poll(() => outboxOf(app.service).map(({ subject }) => subject))
    .toEqual([expect.stringMatching(/Dale Contracting$/)]);
});

test('each section fits small phones and large text', async () => {
  const page = await phoneWithFarm(app);
  await openSettings(page);
  const sizes = [
    { width: 390, height: 844, text: 100 },
    { width: 360, height: 640, text: 100 },
    { width: 360, height: 640, text: 200 },
  ];
  for (const { width, height, text } of sizes) {
    const style = await page.addStyleTag({ content: `html { text-size-adjust: ${text}% }` });
    for (const title of SECTIONS) {
      await press(page, new RegExp(`^${title}`));
      await page.setViewportSize({ width, height: 2600 });
      await picture(page, `settings-${width}-${text}-${title}`);
      expect(await barriers(page)).toEqual([]);
      await page.setViewportSize({ width, height });
    }
    await press(page, /^Staff/);
    await style.evaluate((element) => (element as Element).remove());
  }
});
