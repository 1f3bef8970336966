import type { Page } from 'playwright-core';
import { afterEach, expect, test, vi } from 'vitest';
import { makeTestHerd } from '@/dev/host/testHerd';
import { appWithHost, cutSignal, phoneWithFarm, picture, press } from './app';

const app = appWithHost({ testHerd: () => makeTestHerd({ today: '2026-11-04' }) });
afterEach(() => vi.unstubAllEnvs());

/** The holding register, in a browser that notes what it prints: without a screen it has no print dialog. */
async function openRegister() {
  const page = await phoneWithFarm(app);
  await page.context().addInitScript(() => {
    window.print = () => {
      Object.assign(top!, { printed: [top!.document.title, document.documentElement.outerHTML] });
      dispatchEvent(new Event('afterprint'));
    };
  });
  await page.goto('/register');
  await page.getByText(/^\d+ entries$/).waitFor();
  return page;
}

/** Waits until the register was printed, and nothing of it is left behind. */
async function printed(page: Page) {
  type Noted = { printed?: [title: string, page: string] };
  const noted = await page.waitForFunction(() => (window as Noted).printed);
  expect(await noted.jsonValue()).toEqual(['Holding register — cattle', expect.stringContaining('6. Dam')]);
  await page.evaluate(() => delete (window as Noted).printed);
  await expect.poll(() => page.title()).not.toBe('Holding register — cattle');
  expect(await page.locator('iframe').count()).toBe(0);
}

test('the register is printed as a document, also where it was to be viewed and can’t be', async () => {
  const page = await openRegister();
  await picture(page, 'register');
  await press(page, 'Print the register');
  await printed(page);
  for (const name of ['PATH', 'CHROMIUM']) vi.stubEnv(name, ''); // the host has none to make a PDF with
  await press(page, 'View PDF');
  await printed(page);
  await cutSignal(page);
  await press(page, 'View PDF');
  await printed(page);
});

test('the register opens as a PDF, though the browser stops a page that comes late', async () => {
  const page = await openRegister();
  const [shown] = await Promise.all([page.context().waitForEvent('page'), press(page, 'View PDF')]);
  const reply = await fetch(shown.url());
  expect(reply.headers.get('content-type')).toBe('application/pdf');
  expect(await reply.text()).toMatch(/^%PDF-/);
  await shown.close();

  await page.evaluate(() => {
    const { open } = window;
    window.open = () => ((window.open = open), null);
  });
  await press(page, 'View PDF');
  await page.getByText('Ready', { exact: true }).waitFor();
  await picture(page, 'pdf-ready');
  await Promise.all([page.context().waitForEvent('page'), press(page, 'Open')]);
});
