import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { deleteFile, inDocuments, writeBase64 } from '@/lib/device/files';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { addBill, listBills } from '@/lib/store/money/bills';
import { setPaidOn } from '@/lib/store/money/payments';
import { addReceipt, listReceipts, type ReceiptRecord } from '@/lib/store/money/receipts';
import { paidItems, paidMonthPdfHtml, paidPlainList } from './paidMonth';
import { farmBooks } from './totals/books';

freshFarm();
freshHost();

const PHOTO = '/9j/4AAQSkZJRg==';

const readItems = async () => paidItems(await listBills(), await listReceipts());

test('what a month cost, as a message', async () => {
  const bill = { payee: 'Marches Vets', amount: 120, vat: 20, billedOn: '2026-08-31', dueDate: '2026-09-30' };
  await setPaidOn('bill', await addBill(bill), '2026-09-29');
  await addBill({ payee: 'Still to pay', amount: 999, dueDate: '2026-09-30' });
  await addReceipt({ supplier: 'Arrow Fuels', total: 80.5, category: 'fuel', spentAt: '2026-09-03' });
  await addReceipt({ supplier: 'No total', category: 'gone', spentAt: '' });
  expect(paidPlainList('September 2026', await readItems())).toBe(
    `Tavrel — paid in September 2026: bills and receipts

29/09  Bill     Marches Vets  £120.00 inc £20.00 VAT
03/09  Receipt  Arrow Fuels (Fuel & oil)  £80.50
--/--  Receipt  No total (gone)  £0.00

3 items
Total  £200.50
VAT    £20.00`,
  );
});

test('a bill and its receipt cost the farm once, as in the books, whichever of its bills are ticked off', async () => {
  const day = '2026-09-03';
  const bill = { payee: 'Ridge Feeds Ltd', amount: 1200, vat: 200, dueDate: day };
  const first = await addBill({ ...bill, billedOn: day });
  const second = await addBill({ ...bill, billedOn: '2026-09-04' });
  await addReceipt({ supplier: 'Ridge Feeds', total: 1200, vat: 200, spentAt: '2026-09-05' });
  const said = async () =>
    paidPlainList('September 2026', await readItems())
      .split('\n')
      .slice(2)
      .join('\n');
  await setPaidOn('bill', second, '2026-09-04'); // the receipt is for the first
  expect(await said()).toBe(`05/09  Receipt  Ridge Feeds  £1200.00 inc £200.00 VAT
04/09  Bill     Ridge Feeds Ltd  £1200.00 inc £200.00 VAT

2 items
Total  £2400.00
VAT    £400.00`);

  await setPaidOn('bill', first, '2026-09-03');
  expect(await said()).toBe(`05/09  Receipt  Ridge Feeds  for the bill
04/09  Bill     Ridge Feeds Ltd  £1200.00 inc £200.00 VAT
03/09  Bill     Ridge Feeds Ltd  £1200.00 inc £200.00 VAT

3 items
Total  £2400.00
VAT    £400.00`);
  const page = await paidMonthPdfHtml('September 2026', await readItems(), '');
  expect(page.match(/<td class="sum">[^<]*/g)?.map((cell) => cell.slice(16))).toEqual([
    ...['', 'for the bill', '£200.00', '£1200.00', '£200.00', '£1200.00'],
    ...['£400.00', '£2400.00'],
  ]);
  expect((await farmBooks('2026-09-01', '2026-09-30')).costsTotal).toBe(2000);
});

test('a receipt’s photo follows the list, from the service host where the phone’s own is gone', async () => {
  const photoUri = inDocuments('bills/1.jpg');
  await writeBase64(photoUri, PHOTO);
  await addReceipt({ supplier: 'A & B', total: 5, spentAt: '2026-09-03', photoUri });
  const code = await createFarmBackup('Hill Farm');
  await syncNow();
  const page = async () => paidMonthPdfHtml('September', await readItems(), '', code);
  expect(await page()).toContain(PHOTO);
  await deleteFile(photoUri);
  expect(await page()).toMatch(
    new RegExp(`A &amp; B — 2026-09-03 — £5.00</h2>\\s*<img src="data:image/jpeg;base64,${PHOTO}"`),
  );
  expect(await paidMonthPdfHtml('September', await readItems(), '')).toContain('1 receipt has no photo on this phone.');
});

test.each([
  [45, 'Photos shown for the first 40 of 45. 40 receipts have no photo on this phone.'],
  [1, '(VAT Notice 700/21). 1 receipt has no photo on this phone.'],
])('the page of %i receipts without photos says so', async (count, note) => {
  const receipt = { supplier: 'Store', total: 5, spentAt: '2026-09-03' } as ReceiptRecord;
  const page = await paidMonthPdfHtml('September', paidItems([], Array(count).fill(receipt)), 'Hill Farm');
  expect(page).toContain(note);
});
