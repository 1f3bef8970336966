import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { readText } from '@/lib/device/files';
import { setOffline } from '@/lib/device/network.node';
import { shared, sheet } from '@/lib/device/share.node';
import { Refused } from '@/lib/link/failures';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { save, write } from '@/lib/store/db';
import { setMeta } from '@/lib/store/meta';
import { addBill } from '@/lib/store/money/bills';
import { setBusinessDetails, setBusinessProfile } from '@/lib/store/money/business';
import { addEnterprise, listEnterprises } from '@/lib/store/money/enterprises';
import { addInvoiceRec } from '@/lib/store/money/invoices';
import { addMoneyIn, listMoneyIn } from '@/lib/store/money/moneyIn';
import { addReceipt } from '@/lib/store/money/receipts';
import { setVatScheme } from '@/lib/store/money/vatAndYearEnd';
import { insert } from '@/lib/store/rows';
import BooksScreen from '@/routes/books';
import BooksPartScreen from '@/routes/books-part';
import MoneyIn from '@/routes/new/money-in';
import SortBooks from '@/routes/sort-books';
import { params, press, router, type } from './setup';

freshFarm();
const host = freshHost();

const says = (text: string | RegExp) => screen.findByText(text);
const YEAR = { from: '2025-04-06', to: '2026-04-05', label: 'Tax year 25/26' };

/** A small farm's year: what came in, what went out, and a machine that is neither. */
async function keepYear() {
  await addEnterprise('Beef');
  const sale = { receivedOn: '2025-10-12', category: 'livestockSales', gross: 4000.5, deductions: 120.25 };
  await addMoneyIn({ ...sale, enterprise: 'Beef' });
  const line = {
    description: 'Baling',
    amount: 300,
    vat: 60,
    vatPct: 20,
    qty: null,
    unit: null,
    rate: null,
    field: null,
  };
  const invoice = { number: 'INV-0001', recipient: 'ned@b.example', items: [line], total: 360 };
  await addInvoiceRec({ ...invoice, sentAt: '2025-07-01', category: 'contracting' });
  const feed = { payee: 'Ridge Feeds', amount: 1200.1, vat: 0, category: 'feed', enterprise: 'Beef' };
  await addBill({ ...feed, billedOn: '2025-11-01', dueDate: '2025-12-01' });
  const baler = { payee: 'Teme Tractors', amount: 1200, vat: 200, category: 'capital' };
  await addBill({ ...baler, billedOn: '2026-01-20', dueDate: '2026-02-20' });
  await addReceipt({ supplier: 'Arrow Fuels', total: 90, vat: 15, category: 'fuel', spentAt: '2026-04-05' });
  await addReceipt({ supplier: 'Arrow Fuels', total: 50, vat: 0, category: 'fuel', spentAt: '2026-04-06' }); // next year's
  const shift = { id: 's', worker: 'Ann', workedOn: '2025-06-07', approved: 1, hours: 8, rate: 12.21 };
  await save((db) => insert(db, 'shifts', { ...shift, createdAt: '2025-06-07' }));
}

test.each([
  // 4000.50 + 300 in; 120.25 + 1200.10 + 75 + 97.68 out
  ['registered', '£2,807', '£4,300.50', '£1,493.03', ''],
  // 4000.50 + 360 in; 120.25 + 1200.10 + 90 + 97.68 out
  ['flat', '£2,852', '£4,360.50', '£1,508.03', ' · with your 4% flat rate addition'],
  ['none', '£2,852', '£4,360.50', '£1,508.03', ''],
])('the profit of a small farm’s year, VAT scheme "%s"', async (scheme, profit, moneyIn, moneyOut, more) => {
  await keepYear();
  await setVatScheme(scheme);
  Object.assign(params, YEAR);
  render(<BooksScreen />);
  await says(profit);
  await says(`Profit for the tax year 25/26${more}`);
  await says(moneyIn);
  await says(moneyOut);
  expect(!!screen.queryByRole('button', { name: /^VAT returns/ })).toBe(scheme === 'registered');
  await press(/^Beef ?£2,680/); // 4000.50 − 120.25 − 1200.10
  const { from, to, label } = YEAR;
  expect(router.push).toHaveBeenCalledWith({ pathname: '/books-part', params: { name: 'Beef', from, to, label } });
});

test('a farm that has registered since finds its VAT returns from an earlier year’s books too', async () => {
  await setMeta('vatBefore', 'flat 2026-05-01');
  Object.assign(params, YEAR);
  render(<BooksScreen />);
  await says('Profit for the tax year 25/26 · with your 4% flat rate addition');
  await screen.findByRole('button', { name: /^VAT returns/ });
});

test('the accountant gets the period’s figures as a file', async () => {
  await keepYear();
  await setBusinessDetails({ tradingName: 'Hill Farm' });
  Object.assign(params, YEAR);
  render(<BooksScreen />);
  sheet.files = false;
  await press('Send to your accountant');
  await expect.poll(() => asked.at(-1)?.message).toBe('This phone can’t share files.');
  sheet.files = true;
  await press('Send to your accountant');
  await expect.poll(() => shared.at(-1)?.title).toBe('Profit and loss 2025-04-06 to 2026-04-05.csv');
  expect(await readText(shared.at(-1)!.address!)).toMatch(/^"Hill Farm — profit and loss"[^]*"Profit","","2807.47"/);
});

test('Income Tax is offered to the sole trader whom HMRC lists for it', async () => {
  host.answers['/api/hmrc'] = { ok: true, itsa: true };
  await setBusinessProfile({ type: 'partnership' });
  const { unmount } = render(<BooksScreen />);
  await says('Nothing in these dates yet. Receipts, bills, invoices and money in all land here on their own.');
  await press(/^Year-end pack/);
  expect(screen.queryByText('Income Tax')).toBeNull();
  unmount();
  await setBusinessProfile({ type: 'sole' });

  // The signal returns before what was asked without it has failed.
  setOffline(true);
  let fail = (_: Refused) => {};
  const until = new Promise((_, no) => (fail = no));
  const isAsked = new Promise<void>((yes) => (host.fault = () => (yes(), { until })));
  render(<BooksScreen />);
  await isAsked;
  await says('Year-end pack');
  expect(screen.queryByText('Income Tax')).toBeNull();
  host.fault = () => undefined;
  setOffline(false);
  fail(new Refused(504));
  await press(/^Income Tax/);
  expect(router.push).toHaveBeenLastCalledWith('/income-tax');
});

test('Income Tax is offered as soon as Farm settings say “sole trader”', async () => {
  await createFarmBackup('Hill Farm');
  await setBusinessProfile({ type: 'sole' });
  render(<BooksScreen />);
  await press(/^Income Tax/);
});

test.each(['receipts', 'invoices'])('books whose %s can’t be read are no farm without money', async (table) => {
  const rename = (from: string, to: string) =>
    write((db) => db.note(`ALTER TABLE ${table} RENAME COLUMN ${from} TO ${to}`)); // or the screen would read anew by itself
  await rename('total', 'hidden');
  const { unmount } = render(<BooksScreen />);
  await says('This didn’t load');
  expect(screen.queryByText(/£0|Nothing in/)).toBeNull();
  unmount();
  render(<SortBooks />);
  await says('This didn’t load');
  expect(screen.queryByText(/Nothing left/)).toBeNull();
  await rename('hidden', 'total');
  await press('Try again');
  await says('Nothing left under Other.');
});

test('an enterprise is added by a tap or by name, and gives what was booked to it back when it is taken away', async () => {
  await keepYear();
  Object.assign(params, YEAR);
  const { unmount } = render(<BooksScreen />);
  await press('＋ Add an enterprise');
  await type('Add an enterprise', 'dai');
  await press('＋ Dairy');
  await press(/^Dairy ?£0 ?Nothing put against Dairy yet/);
  await press('＋ Add an enterprise');
  await type('Add an enterprise', ' Alpacas');
  await press('＋ Add “Alpacas”');
  await press(/^Alpacas/);
  expect((await listEnterprises()).map(({ name }) => name)).toEqual(['Beef', 'Dairy', 'Alpacas']);
  unmount();

  params.name = 'Beef';
  const beef = render(<BooksPartScreen />);
  await says('Its own costs');
  await says('Haulage & market fees');
  expect(screen.queryByText('Total')).toBeNull();
  answers.push('Keep it', 'Take it away');
  await press('Take away Beef');
  await press('Take away Beef');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  expect(asked.at(-1)?.title).toBe('Take away Beef?');
  beef.unmount();

  delete params.name;
  render(<BooksPartScreen />);
  await says('Costs not put against an enterprise');
  await says('Total');
  await says('£1,000.00'); // the baler, without its VAT
  await press('Wages come from Timesheets — change them there ›');
});

test('more that came off a sale than it made is asked about, and saved only if it is so', async () => {
  render(<MoneyIn />);
  await type('What they made, £', '5000');
  await type('What came off, £', '18000'); // 180.00
  answers.push('Go back', 'It did');
  await press('Save — into the books');
  await expect.poll(() => asked.at(-1)?.message).toBe('£18,000.00 off £5,000.00. Is a dot missing?');
  expect(await listMoneyIn()).toEqual([]);
  await press('Save — into the books');
  await expect.poll(listMoneyIn).toMatchObject([{ gross: 5000, deductions: 18_000 }]);
});

test('a sum that came in long ago can still be taken off', async () => {
  const sale = { category: 'livestockSales', receivedOn: '2026-09-01', gross: 1000 };
  await addMoneyIn({ ...sale, receivedOn: '2025-06-01', payer: 'Typed wrongly', gross: 124_000 });
  await save(async (db) => {
    for (let i = 0; i < 30; i++) await addMoneyIn(sale, db);
  });
  render(<MoneyIn />);
  await press('Show more ›');
  await says('Typed wrongly');
  expect(screen.queryByText('Show more ›')).toBeNull();
});
