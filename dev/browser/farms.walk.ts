import { readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { holdAnswer } from '@/dev/freshHost';
import { makeTestHerd } from '@/dev/host/testHerd';
import { EXPORT_TABLES } from '@/lib/account/export';
import { todayIso } from '@/lib/base/days';
import { SYNCED } from '@/lib/store/schema';
import { appWithHost, picture, press, tab } from './app';

const app = appWithHost({ testHerd: () => makeTestHerd({ today: todayIso(), cattle: 40 }) });

const says = (page: Page, text: string) => page.getByText(text, { exact: true }).waitFor();

/** The farm's code, as its screen shows it. */
const codeOn = async (page: Page) =>
  (await page
    .getByText(/^[A-Z0-9]{6}$/)
    .filter({ visible: true })
    .textContent())!;

/** Exports everything, and gives the records by their ids, table by table. */
async function exported(page: Page) {
  const download = page.waitForEvent('download');
  await press(page, 'Export everything');
  const file = JSON.parse(readFileSync(await (await download).path(), 'utf8'));
  const byId = (a: { id: string }, b: { id: string }) => (a.id < b.id ? -1 : 1);
  return Object.fromEntries(EXPORT_TABLES.map((table) => [table, file[table].sort(byId)]));
}

test('a farm at work on two phones, another farm and back, and the end of the account', async () => {
  const first = await app.open('/', { firstStart: true });
  await first.getByLabel('Your name').fill('Ann Hill');
  await first.getByLabel('Your phone number').fill('07700 900123');
  await press(first, 'Save and open Tavrel');
  await says(first, 'Test herd: made-up animals, never sent to BCMS');
  await picture(first, 'test-farm');
  await tab(first, 'More');
  await first.getByText('Backup, a second phone, export').click();
  await press(first, 'Sync now');
  await says(first, 'Done.');
  await picture(first, 'your-data');
  const farm = await codeOn(first);
  const records = await exported(first);
  expect(records.animals!.length).toBeGreaterThan(40);
  expect(SYNCED.filter((table) => !records[table]!.length)).toEqual([]);

  app.service.testHerd = undefined;
  const second = await app.open('/your-data');
  await second.getByLabel('Farm code').fill(farm.toLowerCase());
  const held = holdAnswer(app.running, 'pull');
  await press(second, 'Join farm');
  await held.asked;
  await press(second, 'Export everything');
  await says(second, 'Your farm’s records aren’t all here yet');
  await picture(second, 'export-too-early');
  await press(second, 'OK');
  held.answer();
  await says(second, 'Done.');
  expect(await exported(second)).toEqual(records);
  await press(second, 'Sync now');
  await says(second, 'Done.');

  const third = await app.open('/your-data');
  await press(third, 'Turn on cloud backup');
  await says(third, 'Done.');
  const other = await codeOn(third);

  for (const [code, there] of [
    [other, Object.fromEntries(EXPORT_TABLES.map((table) => [table, []]))],
    [farm, records],
  ] as const) {
    await press(second, 'Join a different farm');
    await second.getByLabel('Farm code').fill(code);
    await press(second, 'Join');
    await says(second, 'Done.');
    expect(await codeOn(second)).toBe(code);
    expect(await exported(second)).toEqual(there);
  }

  await press(second, 'Delete account');
  await picture(second, 'close-account');
  await press(second, 'Close it for good');
  await second.getByRole('dialog', { name: 'Closed' }).waitFor();
  await press(second, 'OK');
  await second.getByRole('tab', { name: 'Home', selected: true }).waitFor();
  await press(first, 'Sync now');
  await first.getByText(/^This farm was closed on another phone/).waitFor();
  await picture(first, 'closed-farm');
  await press(first, 'Turn on cloud backup');
  await says(first, 'Done.');
  expect(await exported(first)).toEqual(records);
});
