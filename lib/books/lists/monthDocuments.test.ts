import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { readText } from '@/lib/device/files';
import { shared } from '@/lib/device/share.node';
import { setMeta } from '@/lib/store/meta';
import { addInvoiceRec, listInvoices } from '@/lib/store/money/invoices';
import { byMonth } from './byMonth';
import { shareInvoicesList, shareInvoicesPdf } from './monthDocuments';

freshFarm();

test('a month’s paid invoices for the accountant, as a list and as a PDF', async () => {
  const march = { recipient: 'ned@b.example', sentAt: '2025-03-04' };
  await addInvoiceRec({ ...march, number: 'INV-0001', customerName: 'A & B <Sons>', total: 1200.1 });
  await addInvoiceRec({ ...march, number: 'INV-0002' });
  await setMeta('farmName', 'Hill & Dale');
  const [month] = byMonth(
    await listInvoices(),
    ({ sentAt }) => sentAt,
    ({ total }) => total,
  );
  await shareInvoicesList(month!);
  await shareInvoicesPdf(month!);
  const [list, pdf] = shared.slice(-2);
  expect(list).toEqual({
    title: 'Tavrel invoices paid — March 2025',
    message: `Invoices paid — March 2025

04/03/2025  INV-0001  A & B <Sons>  £1200.10
04/03/2025  INV-0002  ned@b.example  £0.00

Total £1200.10 — 2 items`,
  });
  expect(pdf!.address).toMatch(/Invoices%20paid%20March%202025\.pdf$/);
  const page = await readText(pdf!.address!);
  expect(page).toContain('A &amp; B &lt;Sons&gt;');
  expect(page).toContain('Hill &amp; Dale · 2 items');
  expect(page.match(/<td class="sum">[^<]*/g)).toEqual(
    ['£1,200.10', '', '£1,200.10'].map((sum) => `<td class="sum">${sum}`),
  );
});
