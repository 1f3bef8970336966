import { test } from 'vitest';
import { browserApp, picture, press } from './app';

// When the browser can't open the records, or write to them.

const app = browserApp();

test('a full phone is named as such, at the start and at a save; with room again both work without a reload', async () => {
  const page = await app.open('/favicon.ico', { firstStart: true }); // so the app hasn't begun yet
  const { origin } = new URL(page.url());
  const browser = await page.context().newCDPSession(page);
  const leaveRoomFor = (quotaSize?: number) => browser.send('Storage.overrideQuotaForOrigin', { origin, quotaSize });

  await leaveRoomFor(30_000);
  await page.goto(origin);
  const notOpen = page.getByRole('dialog', { name: "Couldn't open your records" });
  await notOpen.getByText('Your phone is full').waitFor();
  await picture(page, 'full-at-start');
  await press(page, 'Try again');
  await notOpen.waitFor({ state: 'hidden' });
  await notOpen.waitFor();
  await leaveRoomFor();
  await press(page, 'Try again');
  await page.getByText('Skip for now').click();

  await page.getByRole('tab', { name: 'Home' }).waitFor();
  await page.goto(`${origin}/new/note`);
  await page.getByRole('textbox').first().fill('Gate off its hinges. '.repeat(20_000));
  await leaveRoomFor(30_000);
  await press(page, /Save/);
  const notSaved = page.getByRole('dialog', { name: "Didn't save" });
  await notSaved.getByText('Your phone is full').waitFor();
  await picture(page, 'full-at-save');
  await press(page, 'OK');
  await leaveRoomFor();
  await press(page, /Save/);
  await page.getByRole('tab', { name: 'Home' }).waitFor();
});

test('records that another tab has open are opened once that is closed', async () => {
  const page = await app.open();
  const other = await page.context().newPage();
  await other.goto(page.url());
  await other.getByText('Tavrel is open in another tab').waitFor();
  await page.close();
  await press(other, 'Try again');
  await other.getByText("Couldn't open your records").waitFor({ state: 'hidden' });
  await other.getByText('Couldn’t read').waitFor({ state: 'hidden' });
  await other.getByRole('tab', { name: 'Home', selected: true }).waitFor();
});
