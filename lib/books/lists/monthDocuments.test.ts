import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { readText } from '@/lib/device/files';
import { shared } from '@/lib/device/share.node';
import { setMeta } from '@/lib/store/meta';
import { addInvoiceRec } from '@/lib/store/money/invoices';
import { setPaidOn } from '@/lib/store/money/payments';
import { readInvoiceLists } from './invoiceLists';
import { shareInvoicesList, shareInvoicesPdf } from './monthDocuments';

freshFarm();

test('a month’s paid invoices for the accountant, as a list and as a PDF', async () => {
  const toNed = { recipient: 'ned@b.example', number: 'INV-0002', sentAt: '2025-03-01' };
  const toSons = { number: 'INV-0001', sentAt: '2025-01-31', customerName: 'A & B <Sons>', total: 1200.1 };
  await addInvoiceRec({ ...toNed, id: 'first' });
  await addInvoiceRec({ ...toNed, ...toSons, id: 'last' });
  await setPaidOn('invoice', 'first', '2025-03-03');
  await setPaidOn('invoice', 'last', '2025-03-04');
  await setMeta('farmName', 'Hill & Dale');
  const [month] = (await readInvoiceLists()).months;
  await shareInvoicesList(month!);
  await shareInvoicesPdf(month!);
  const [list, pdf] = shared.slice(-2);
  expect(list).toEqual({
    title: 'Tavrel invoices paid — March 2025',
    message: `Invoices paid — March 2025

04/03/2025  INV-0001  A & B <Sons>  £1200.10
03/03/2025  INV-0002  ned@b.example  £0.00

Total £1200.10 — 2 items`,
  });
  expect(pdf!.address).toMatch(/Invoices%20paid%20March%202025\.pdf$/);
  const page = await readText(pdf!.address!);
  expect(page).toContain('Hill &amp; Dale · 2 items');
  expect([...page.matchAll(/<td[^>]*>([^<]*)/g)].map(([, cell]) => cell)).toEqual([
    ...['INV-0001', 'A &amp; B &lt;Sons&gt;', '31/01/2025', '04/03/2025', '£1,200.10'],
    ...['INV-0002', 'ned@b.example', '01/03/2025', '03/03/2025', ''],
    ...['Total', '£1,200.10'],
  ]);
});
