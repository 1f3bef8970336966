import { expect, test } from 'vitest';
import { browserApp, cutSignal, picture } from './app';
import { filmOfCodes } from './film';

const PASSPORTS = ['UK349217800001', '826349217800002', 'NOT A TAG'];
const app = browserApp({ args: () => filmOfCodes(PASSPORTS) });
const camera = { context: { permissions: ['camera'] } };

test('a barcode held in view fills the field that asked for it, without signal too', async () => {
  const page = await app.open('/new/birth', camera);
  await cutSignal(page);
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  const strangers: string[] = [];
  page.on('request', (request) => !request.url().startsWith('http://localhost') && strangers.push(request.url()));
  await press('Next');
  await press('Next');
  await press('Type her number or scan her passport');
  await press('Scan her passport');
  const scanner = page.getByRole('heading', { name: 'Scan', exact: true });
  await scanner.waitFor();
  await scanner.waitFor({ state: 'hidden' }); // the camera takes its time to start; once it has read, the form is back
  await expect.poll(() => page.getByLabel("Dam's tag").inputValue()).toMatch(/^UK34921780000[12]$/);
  expect(strangers.filter((url) => !/^(blob|data):/.test(url))).toEqual([]);
});

test('one barcode after another is read, each once', async () => {
  const page = await app.open('/', camera);
  await page.route(/CodeReader-/, (route) => route.abort()); // the reader is fetched when it's needed
  await page.goto('/scan-many');
  await page.getByText('Needs signal').waitFor();
  await picture(page, 'scan-still-to-come');
  await page.unroute(/CodeReader-/);
  await page.getByText('2 read').waitFor();
  await page.getByText('Also saw: NOT A TAG').waitFor();
  await picture(page, 'scan-many');
  await page.getByRole('button', { name: 'Done — use 2' }).click();
  await page.getByRole('tab', { name: 'Home' }).waitFor();
});

test('where the camera was refused, the screen says what to do', async () => {
  const page = await app.open('/scan', { context: { permissions: [] } });
  await page.getByText(/go back and type the number/).waitFor();
  await picture(page, 'scan-refused');
  await page.getByRole('button', { name: 'Allow the camera' }).click();
  await page.getByText('Look in your browser').waitFor();
});

test('barcodes of cattle that arrive come back to the form that asked for them', async () => {
  const page = await app.open('/new/movement', camera);
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  await press('Next');
  await press('Onto the holding');
  await press('Next');
  await page.getByLabel('Where from').fill('Home mart');
  await press('Next');
  await press('Type the number or scan the passport');
  await press('Scan or photograph the passport');
  await press('Scan the barcode');
  await page.getByText('2 read').waitFor();
  await press('Done — use 2');
  await page.getByText('2 added').waitFor();
  await page.getByText('2 coming on').waitFor();
  await picture(page, 'scan-arrivals');
});
