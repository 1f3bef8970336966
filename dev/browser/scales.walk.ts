import { afterEach, beforeEach, expect, test } from 'vitest';
import { startWeighHead, type WeighHead } from '@/dev/scale/weighHead';
import { browserApp, goBack, picture, press, shown, shownExactly } from './app';
import { barriers } from './axe';
import { giveWifi } from './scale';

const app = browserApp();

/** The app looks for heads at few ports, and something else may have one of them. */
const [FIRST, ...OTHERS] = [20108, 10001, 12345, 50000].map((port) => () => startWeighHead({ port }));

let head: WeighHead;
beforeEach(async () => void (head = await OTHERS.reduce((tried, next) => tried.catch(next), FIRST!())));
afterEach(() => head.stop());

test('a weigh head is found on its Wi-Fi, its weight swings and settles, and a line that broke is made anew', async () => {
  const page = await app.open('/kit');
  await press(page, /^Weigh scales/);
  await shown(page, 'A browser can’t reach your scales.');
  await picture(page, 'scales-browser');
  await goBack(page);
  await giveWifi(page);
  await press(page, /^Weigh scales/);
  await press(page, 'Gallagher TW-3? Connect over WiFi');
  await picture(page, 'scales-how');
  await press(page, 'Find it');
  const found = page.getByRole('button', { name: `127.0.0.1 · port ${head.port}` });
  await found.waitFor();
  const address = page.getByLabel('Or type its address');
  await address.fill('192.168.1.1');
  expect(await page.getByRole('button', { name: 'Connect', exact: true }).isDisabled()).toBe(true);
  expect(await barriers(page)).toEqual([]);
  await picture(page, 'scales-found');
  await found.click();

  await shownExactly(page, '0 kg');
  await shown(page, 'Settling…');
  head.putOn(452.5);
  await shown(page, /^4\d\d(\.5)? kg$/);
  await picture(page, 'scales-settling');
  await shown(page, '✓ Steady');
  await shownExactly(page, '452.5 kg');
  await press(page, /^What it's sending/);
  await page
    .getByText(/^tcp:\d+ .+ "ST,GS,\+0452\.5kg/)
    .first()
    .waitFor();
  expect(await barriers(page)).toEqual([]);
  await picture(page, 'scales-frames');

  await goBack(page);
  await press(page, /^Weigh scales/);
  await shownExactly(page, '452.5 kg');
  head.breakLine();
  await press(page, 'Connect to TW-3 (WiFi)');
  await shownExactly(page, '452.5 kg');
  await press(page, 'Disconnect');
  await expect.poll(() => head.phones()).toBe(0);
});
