import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { browserApp, cutSignal, picture } from './app';

const app = browserApp();

const title = (page: Page, text: string) => page.getByRole('heading', { name: text, exact: true }).waitFor();
const at = (page: Page, path: string) => expect.poll(() => new URL(page.url()).pathname).toBe(path);
const goBack = (page: Page) => page.getByLabel('Go back').click();

test('the five tabs, by their buttons and by both forms of their address', async () => {
  const page = await app.open();
  await picture(page, 'home');
  for (const [tab, path] of Object.entries({ Livestock: '/livestock', Money: '/money', More: '/more', Home: '/' })) {
    await page.getByRole('tab', { name: tab }).click();
    await at(page, path);
  }
  await page.getByRole('button', { name: 'Record' }).click();
  await title(page, 'Record');
  for (const path of ['/record', '/(tabs)/record']) {
    await page.goto(path);
    await title(page, 'Record');
  }
});

test('each row of the two hubs opens its screen, and Back returns', async () => {
  const page = await app.open('/record');
  const rows = {
    '/record': ['/new/livestock', '/new/treatment', '/new/weight', '/new/breeding'],
    '/more': ['/farm-settings', '/kit', '/records', '/your-data', '/products'],
  };
  for (const [hub, screens] of Object.entries(rows)) {
    await page.goto(hub);
    for (const [index, screen] of screens.entries()) {
      await page.getByRole('button').filter({ hasText: '›', visible: true }).nth(index).click();
      await at(page, screen);
      await goBack(page);
      await at(page, hub);
    }
    await picture(page, `hub${hub.replace('/', '-')}`);
  }
});

test('headers: light, black around the camera, the screen’s own title, and none for a worker', async () => {
  const page = await app.open('/antibiotic-collation');
  await title(page, 'Antibiotics');
  await picture(page, 'header-light');
  await goBack(page); // opened by its address, it has the tabs behind it all the same
  await page.getByRole('tab', { name: 'Home' }).waitFor();

  await page.goto('/scan');
  await title(page, 'Scan');
  await picture(page, 'header-black');
  await page.goto('/map');
  await page.getByLabel('Go back').waitFor();
  await picture(page, 'header-own');
  await page.goto('/worker');
  await page.getByText('isn’t built').filter({ visible: true }).waitFor();
  expect(await page.getByLabel('Go back').filter({ visible: true }).count()).toBe(0);
});

test('a sign-in’s return leads on, and an address that doesn’t exist leads home', async () => {
  const page = await app.open('/hmrc-connected?code=1');
  await title(page, 'VAT returns');
  await goBack(page);
  await page.getByRole('tab', { name: 'Home' }).waitFor();
  await page.goto('/no/such/screen');
  await page.getByRole('tab', { name: 'Home', selected: true }).waitFor();
  await at(page, '/');
});
