import { expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { todayIso } from '@/lib/base/days';
import { getDb, save } from '@/lib/store/db';
import { setMetaText } from '@/lib/store/meta';
import {
  addInvoiceRec,
  getInvoiceSeq,
  invoiceJob,
  invoiceLines,
  invoicesToFile,
  listInvoices,
  nextInvoiceNumber,
  setInvoiceSeq,
} from './invoices';

freshFarm();

const line = (amount: number, vat: number) =>
  ({ description: 'Baling', amount, vat, vatPct: 20, qty: null, unit: null, rate: null, field: null }) as const;

test.each([
  { total: 115.5, items: [line(60, 10), line(40, 5.5)], vat: 15.5, net: 100 },
  { total: 240, items: undefined, vat: null, net: 240 },
  { total: 0.3, items: [line(0.1, 0.1), line(0, 0.1)], vat: 0.2, net: 0.1 },
  { total: undefined, items: [line(1, Number.NaN)], vat: 0, net: null },
])('an invoice of $total has VAT $vat and net $net', async ({ total, items, vat, net }) => {
  await addInvoiceRec({ number: 'INV-0001', recipient: 'a@b.co', total, items, job: { due: '2026-01-01' } });
  const [invoice] = await listInvoices();
  expect(invoice).toMatchObject({ vat, net, paid: 0, sentAt: todayIso() });
  expect(invoiceJob(invoice!)).toEqual({ due: '2026-01-01' });
  expect(await invoicesToFile()).toHaveLength(total ? 1 : 0);
});

test('lines and job that do not read are none', () => {
  for (const text of [null, '', '{}', '[{', '3']) expect(invoiceLines({ items: text })).toEqual([]);
  for (const text of [null, '', '[]', '{"a', '3']) expect(invoiceJob({ job: text })).toEqual({});
});

test('invoice numbers go on from the last, and two takes at once differ', async () => {
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  expect(await Promise.all([nextInvoiceNumber(), nextInvoiceNumber()])).toEqual(['INV-0001', 'INV-0002']);
  await setInvoiceSeq(9999);
  expect(await nextInvoiceNumber()).toBe('INV-10000');
  await setMetaText('invoiceSeq', 'lost');
  expect(await nextInvoiceNumber()).toBe('INV-0001');
  expect(notice).not.toHaveBeenCalled();
});

test('a number is never taken when the last one cannot be read', async () => {
  await setInvoiceSeq(41);
  await save((db) => db.run('ALTER TABLE meta RENAME COLUMN value TO hidden'));
  await expect(nextInvoiceNumber()).rejects.toThrow(/value/);
  await (await getDb()).write((db) => db.run('ALTER TABLE meta RENAME COLUMN hidden TO value'));
  expect(await getInvoiceSeq()).toBe(41);
});
