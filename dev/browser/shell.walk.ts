import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { allScreensHere, browserApp, cutSignal, goBack, open, picture, shown, tab } from './app';

const app = browserApp();

const title = (page: Page, text: string) => page.getByRole('heading', { name: text, exact: true }).waitFor();
const at = (page: Page, path: string) => expect.poll(() => new URL(page.url()).pathname).toBe(path);

test('the five tabs, by their buttons and by both forms of their address', async () => {
  const page = await app.open();
  await picture(page, 'home');
  for (const [name, path] of Object.entries({ Livestock: '/livestock', Money: '/money', More: '/more', Home: '/' })) {
    await tab(page, name);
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
    '/record': ['/new/livestock', '/new/treatment', '/new/weight', '/new/breeding', '/new/note'],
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

test('headers: light, black around the camera, and the screen’s own title', async () => {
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
});

test('a sign-in’s return leads on, and an address without a screen leads home', async () => {
  const page = await app.open('/hmrc-connected?code=1');
  await title(page, 'VAT returns');
  await goBack(page);
  await page.getByRole('tab', { name: 'Home' }).waitFor();
  for (const address of ['/no/such/screen', '/worker']) {
    await page.goto(address);
    await page.getByRole('tab', { name: 'Home', selected: true }).waitFor();
    await at(page, '/');
  }
});

test('an address that names something twice opens its screen', async () => {
  const page = await app.open('/livestock?group=Breeding&group=Finishers');
  await shown(page, 'Filters on — 0 of 0');
});

test('the region chosen at first names the records, and a saved name is not asked for again', async () => {
  const page = await app.open('/more', { firstStart: true });
  await title(page, 'Before you start');
  await picture(page, 'first-start');
  await page.getByLabel('Your phone number').fill('call me');
  await page.getByText('Save and open Tavrel').click();
  const dialog = page.getByRole('dialog', { name: 'Your phone number' });
  await dialog.getByText('That doesn').waitFor();
  await picture(page, 'dialog');
  await page.keyboard.press('Escape');
  await dialog.waitFor({ state: 'hidden' });
  await page.getByText('Northern Ireland').click();
  await page.getByText('Skip for now').click();
  await page.getByText('DAERA herd number, use on a computer, refer a farm').waitFor();
  await page.getByText('FQAS records').click();
  await title(page, 'FQAS records');
  await page.reload();
  await title(page, 'FQAS records');
});

test('a screen that falls over keeps its header, and is drawn anew when asked', async () => {
  app.expected = [/Broken on purpose/];
  const page = await app.open();
  // The screen's own file, changed on its way to the browser: it throws until the page is `mended`.
  await page.route(/\/audit-\w+\.js$/, async (route) => {
    const code = await (await route.fetch()).text();
    const broken = (_: string, start: string, screen: string) =>
      `${start}return self.fallen??=(props)=>{if(!self.mended)throw new Error("Broken on purpose");return ${screen}(props)}}`;
    const body = code.replace(/("default",\{enumerable:!0,get:function\(\)\{)return ([\w.]+)\}/, broken);
    await route.fulfill({ body, contentType: 'text/javascript' });
  });
  const calls: unknown[] = [];
  page.on('request', (request) => calls.push(request.postDataJSON()));
  await page.goto('/audit');
  await title(page, 'That screen fell over');
  await title(page, 'Audit readiness');
  await picture(page, 'fallen');
  expect(calls).toContainEqual(expect.objectContaining({ action: 'crash', kind: 'render', screen: '/audit' }));

  await page.getByText('Try again').click();
  await title(page, 'That screen fell over');
  await page.evaluate('self.mended = true');
  await page.getByText('Try again').click();
  await page.getByText('That screen fell over').waitFor({ state: 'hidden' });
  await goBack(page);
  await page.getByRole('tab', { name: 'Home' }).waitFor();
});

test('the browser’s Back is no new launch', async () => {
  const page = await app.open('/more');
  const calls: string[] = [];
  page.on('request', (request) => calls.push(request.postDataJSON()?.action));
  await page.reload();
  await expect.poll(() => calls).toContain('testHerd');
  await page.getByText('Our products').click();
  await title(page, 'Our products');
  await page.goBack();
  await page.getByText('Our products').click();
  await title(page, 'Our products');
  expect(calls.filter((action) => action === 'testHerd')).toHaveLength(1);
});

test('after the browser’s Back the header’s arrow leads to Home, and not out of the app', async () => {
  const page = await app.open('/new/note');
  await open(page, '/products');
  await title(page, 'Our products');
  await page.goBack();
  await title(page, 'Add a note');
  await goBack(page);
  await page.getByRole('tab', { name: 'Home', selected: true }).waitFor();
});

test('a notice tapped before there is a stack opens once there is, and of two the later one', async () => {
  const page = await app.open('/', { firstStart: true });
  await title(page, 'Before you start');
  await open(page, '/vat');
  await open(page, '/animal/a1');
  await page.getByText('Skip for now').click();
  await title(page, 'Animal');
  await open(page, '/to-file');
  await title(page, 'Tell BCMS');
  await open(page, '/gone/for-good');
  await at(page, '/');
});

test('without its fonts the app opens all the same', async () => {
  const page = await app.open('/more');
  for (const answer of ['refused', 'never']) {
    await page.route(/\.woff2$/, (route) => (answer === 'refused' ? route.abort() : undefined));
    await page.reload();
    await page.getByText('Our products').waitFor();
    await page.unroute(/\.woff2$/);
  }
});

test('without signal a screen that hasn’t arrived says so, and opens by itself with the next', async () => {
  const page = await app.open('/new/note');
  await page.getByLabel('The note').fill('Lame on the front left');
  await page.context().setOffline(true);
  await open(page, '/products');
  await shown(page, 'Needs signal');
  await picture(page, 'still-to-come');
  await page.context().setOffline(false);
  await shown(page, 'Tavrel load bars');
  await goBack(page);
  await at(page, '/new/note');
  await expect.poll(() => page.getByLabel('The note').inputValue()).toBe('Lame on the front left');

  // A weak signal loses single files: the screen's own script, or that of all that several screens share.
  for (const script of [/products-/, /__common-/]) {
    await page.goto('/');
    await page.route(script, (route) => route.abort());
    await page.reload();
    await tab(page, 'Home');
    await open(page, '/products');
    await shown(page, 'Needs signal');
    await page.unroute(script);
    await shown(page, 'Tavrel load bars');
  }
});

test('a page that was open while a newer version took the place of its own leads to that one', async () => {
  app.expected = [/^SyntaxError/]; // a page for a script
  // Some servers forbid a browser to take it for anything else.
  for (const headers of [undefined, { 'x-content-type-options': 'nosniff' }]) {
    const page = await app.open('/more');
    const gone = { body: '<!DOCTYPE html>', headers: { ...headers, 'content-type': 'text/html' } };
    await page.route(/(products|__common)-/, (route) => route.fulfill(gone));
    await page.getByText('Our products').click();
    await title(page, 'That screen fell over');
    await page.unroute(/(products|__common)-/);
    await page.getByText('Try again').click();
    await shown(page, 'Tavrel load bars');
  }
});

test('screens that were still to come when the signal went are there after the next', async () => {
  const page = await app.open();
  await page.context().setOffline(true);
  const failed = page.waitForEvent('requestfailed', (request) => /\.js$/.test(request.url()));
  const here = allScreensHere(page);
  await failed;
  await page.context().setOffline(false);
  await here;
  await cutSignal(page);
  await open(page, '/products');
  await shown(page, 'Tavrel load bars');
});
