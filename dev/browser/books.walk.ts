import { expect, test } from 'vitest';
import { makeTestHerd } from '@/dev/host/testHerd';
import { todayIso } from '@/lib/base/days';
import { farmYears } from '@/lib/money/periods';
import { appWithHost, cutSignal, goBack, partnerPhone, phoneWithFarm, picture, press, shown, tab } from './app';
import { barriers } from './axe';

const today = todayIso();
const farm = makeTestHerd({ today, cattle: 60 });
// Papers as they come in on a farm where nobody sorts them.
const [first, second, ...others] = farm.receipts!.slice(0, 20);
Object.assign(second!, { supplier: first!.supplier, total: first!.total, spentAt: first!.spentAt });
others.forEach((receipt, i) => Object.assign(receipt, { category: 'other' }, i < 3 && { vat: null }));
farm.invoices!.slice(-3).forEach((invoice) => Object.assign(invoice, { category: null, enterprise: null }));
const app = appWithHost({ testHerd: () => farm });

const figure = /^−?£[\d,]+$/;

test('from the Money tab to the profit and loss, an earlier year, an enterprise, and the file for the accountant', async () => {
  const page = await phoneWithFarm(app);
  await tab(page, 'Money');
  await press(page, /^Profit & loss/);
  await shown(page, /^(Profit|Loss) so far this tax year/);
  await picture(page, 'books');
  expect(await barriers(page)).toEqual([]);
  const now = await page.getByText(figure).first().textContent();

  const { from, to, label } = farmYears()[1]!;
  await page.goto(`/books?${new URLSearchParams({ from, to, label })}`);
  await shown(page, new RegExp(`^(Profit|Loss) for the ${label.toLowerCase()}`));
  expect(await page.getByText(figure).first().textContent()).not.toBe(now);

  await press(page, /^Beef/);
  await shown(page, 'Its costs');
  await picture(page, 'books-beef');
  await goBack(page);
  await press(page, /^Whole farm/);
  await shown(page, 'Running the farm');
  await picture(page, 'books-whole farm');
  await goBack(page);

  const file = page.waitForEvent('download');
  await press(page, 'Send to your accountant');
  expect((await file).suggestedFilename()).toBe(`Profit and loss ${from} to ${to}.csv`);
  await picture(page, 'books-foot');
});

test('the books are sorted while another phone writes, and without signal nothing is lost', async () => {
  const page = await phoneWithFarm(app);
  await page.goto('/books');
  await press(page, /^1 receipt looks like a copy/);
  await shown(page, `2 × ${first!.supplier}`);
  await picture(page, 'sort-books');
  await press(page, 'Keep one');
  await page.getByText('The same receipt twice?').waitFor({ state: 'hidden' });
  await page
    .getByRole('button', { name: /^20% in the price/ })
    .first()
    .click();
  await shown(page, /^2 with no VAT filled in/);
  await press(page, 'Undo');
  await shown(page, /^3 with no VAT filled in/);
  await page.getByRole('button', { name: 'Type it' }).first().click();
  await page.getByLabel('VAT £').fill('1.20');
  await picture(page, 'sort-books-vat');
  await press(page, 'Save');
  await shown(page, 'VAT £1.20');

  await cutSignal(page);
  await press(page, 'Let Tovo sort them');
  await shown(page, 'Needs signal. What he got through is kept.');
  await picture(page, 'sort-books-no signal');
  await press(page, 'OK');
  await cutSignal(page, false);

  await page.getByText("Invoices you've sent").scrollIntoViewIfNeeded();
  await page
    .getByRole('button', { name: /INV-.*Contracting work/ })
    .first()
    .click();
  await press(page, 'Crops, hay & straw');
  await press(page, 'Arable');
  await picture(page, 'sort-books-invoice');
  expect(await barriers(page)).toEqual([]);

  const partner = await partnerPhone(app);
  await partner.goto('/sort-books');
  await press(partner, 'Let Tovo sort them');
  await partner.getByRole('button', { name: /Tovo|^Reading/ }).waitFor({ state: 'hidden' });
  await picture(partner, 'sort-books-suggested');
  await press(partner, /^Save — move \d+ out of Other/);
  await shown(partner, /\d moved out of Other\.$/);

  // What the other phone has filed goes from the list, and what was picked here stays.
  const fetchNews = () => page.evaluate(() => globalThis.__tavrelOnChange!());
  await expect.poll(async () => (await fetchNews(), page.getByText(/^18 receipts and bills/).count())).toBe(0);
  await shown(page, 'Crops, hay & straw · Arable');
  await press(page, 'Save — file 3');
  await shown(page, '3 invoices sorted.');
});
