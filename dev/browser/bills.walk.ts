import { expect, test } from 'vitest';
import { papers } from '@/dev/host/papers';
import { todayIso } from '@/lib/base/days';
import type { pressNotice } from '@/lib/device/keptNotices';
import type { Scheduled } from '@/lib/device/notify';
import { allScreensHere, appWithHost, cutSignal, picture, press, tab } from './app';
import { barriers } from './axe';
import { paperPhoto, photograph } from './photo';

const today = todayIso();
const createdAt = new Date().toISOString();
const cow = { id: 'cow', tag: 'UK349217100001', species: 'cattle', sex: 'female', status: 'on_farm' };
const animals = [{ ...cow, groupName: 'Breeding', passportAppliedAt: today, createdAt }];
const enterprises = ['Beef', 'Arable'].map((name) => ({ id: name, name, createdAt }));
const app = appWithHost({ testHerd: () => ({ animals, enterprises }) });

declare const tavrelNotices: { waiting: Scheduled[]; press: typeof pressNotice };

const kept = (sql: string) => app.service.db.prepare(sql).all();

test('a photographed bill is corrected, due on Home, paid from its notice, and booked once with its receipt', async () => {
  const page = await app.open('/new/bill');
  const photo = await paperPhoto(page);
  app.service.answers['/api/receipt-scan'] = { bill: papers(today).vet };
  await page.getByRole('button', { name: 'Arable' }).waitFor();
  await picture(page, 'bill empty');
  await photograph(page, photo, 'Photograph the bill');
  await page.getByText('Read it. Check the details, then save.').waitFor();
  await picture(page, 'bill read');
  await page.getByLabel('Amount, £ (optional)').fill('190');
  await press(page, 'Beef');
  await press(page, /^Leave Nosuchmectin/);
  await page.getByText('Into your Red Tractor records too').scrollIntoViewIfNeeded();
  await picture(page, 'bill lines');
  expect(await barriers(page)).toEqual([]);
  await press(page, "Save — I'll be reminded");
  await page.getByText(/Made-up Vets/).waitFor();
  await picture(page, 'bill on Home');
  await expect.poll(() => kept('SELECT path FROM files')).toHaveLength(1);

  await expect.poll(() => page.evaluate(() => tavrelNotices.waiting.length)).toBe(1);
  await page.evaluate(() => tavrelNotices.press(tavrelNotices.waiting[0]!, 'Mark paid'));
  await page.getByText(/Made-up Vets/).waitFor({ state: 'detached' });
  const paid = `SELECT row ->> 'amount' AS amount, row ->> 'paidOn' AS paidOn FROM records WHERE tbl = 'bills'`;
  await expect.poll(() => kept(paid)).toEqual([{ amount: 190, paidOn: today }]);

  await tab(page, 'Money');
  const profit = (pounds: string) =>
    page
      .getByRole('button', { name: /^Profit & loss/ })
      .getByText(pounds)
      .waitFor();
  await profit('−£158.94');
  // The first pays the bill, whose cost is booked already; only the second is a cost of its own.
  for (const total of [190, 10]) {
    app.service.answers['/api/receipt-scan'] = { kind: 'receipt', receipt: { supplier: 'MADE-UP VETS LTD', total } };
    await press(page, /^Photograph it/);
    await photograph(page, photo, 'Take a photo');
    await press(page, 'Save — filed');
    if (total === 190) await press(page, 'It did');
  }
  await profit('−£168.94');
});

test('without signal nothing is lost of a receipt that was typed and photographed', async () => {
  const page = await app.open('/new/receipt');
  const photo = await paperPhoto(page);
  await page.getByRole('button', { name: 'Arable' }).waitFor();
  await allScreensHere(page);
  await picture(page, 'receipt empty');
  await cutSignal(page);
  await page.getByLabel('Supplier').fill('Made-up Store');
  await photograph(page, photo, /^Tap to photograph the receipt/);
  await page.getByText('No signal — photo kept, fill in the basics yourself.').waitFor();
  await picture(page, 'receipt without signal');
  expect(await barriers(page)).toEqual([]);
  await page.getByLabel('Total, £').fill('12.50');
  await press(page, 'Save — filed');
  await page.getByLabel('Total, £').waitFor({ state: 'detached' });
  expect(kept('SELECT path FROM files')).toEqual([]);
  await cutSignal(page, false);
  await expect.poll(() => kept('SELECT type FROM files')).toEqual([{ type: 'image/jpeg' }]);
  const row = `SELECT row ->> 'supplier' AS supplier, row ->> 'total' AS total FROM records WHERE tbl = 'receipts'`;
  await expect.poll(() => kept(row)).toEqual([{ supplier: 'Made-up Store', total: 12.5 }]);
});
