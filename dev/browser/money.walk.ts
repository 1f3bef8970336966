import { expect, test } from 'vitest';
import { moneyIn } from '@/dev/host/papers';
import { makeTestHerd } from '@/dev/host/testHerd';
import { todayIso } from '@/lib/base/days';
import { appWithHost, cutSignal, goBack, phoneWithFarm, picture, press, tab } from './app';
import { paperPhoto, photograph } from './photo';

const today = todayIso();
const app = appWithHost({ testHerd: () => makeTestHerd({ today, cattle: 60 }) });

test('a photographed paper opens the form it belongs in, and what came in is in the books', async () => {
  const page = await phoneWithFarm(app);
  await tab(page, 'Money');
  await page.getByText(/receipts filed/).waitFor();
  await picture(page, 'money');
  const profit = () => page.getByRole('button', { name: /^Profit & loss/ }).textContent();
  const before = await profit();

  await press(page, /^Photograph it/);
  await picture(page, 'upload');
  const [sale, milk] = moneyIn(today);
  app.service.answers['/api/receipt-scan'] = { kind: 'money_in', moneyIn: sale };
  const photo = await paperPhoto(page);
  await photograph(page, photo, 'Take a photo');
  await page.getByText('Read it. Check the details, then save.').waitFor();
  await page.getByText(/in the bank/).waitFor();
  await picture(page, 'money in');
  await press(page, 'Save — into the books');
  await page.getByText('Your books').waitFor();
  await expect.poll(profit).not.toBe(before);

  app.service.answers['/api/receipt-scan'] = { kind: 'money_in', moneyIn: milk };
  await press(page, /^Photograph it/);
  await photograph(page, photo, 'Choose a photo');
  await page.getByText('The milk', { exact: true }).scrollIntoViewIfNeeded();
  await picture(page, 'money in milk');
  await page.getByText('Already in').scrollIntoViewIfNeeded();
  await picture(page, 'money in list');
  await goBack(page);

  await press(page, /^Photograph it/);
  await cutSignal(page);
  await photograph(page, photo, 'Take a photo');
  await page.getByText("No signal. Fill it in yourself — the photo's kept.").waitFor();
  await picture(page, 'upload without signal');
  await press(page, 'Receipt');
  await page.getByLabel('Supplier').waitFor();
  await picture(page, 'upload to receipt');
  expect(await page.locator('img').count()).toBeGreaterThan(0);
});
