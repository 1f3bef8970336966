import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { addBill, listBills } from '@/lib/store/money/bills';
import { setPaidOn } from '@/lib/store/money/payments';
import { addReceipt, listReceipts } from '@/lib/store/money/receipts';
import { receiptsForBills } from './totals/billsPaid';
import { dayPaid } from './whenPaid';

freshFarm();

const bill = { paidOn: '2026-10-19', billedOn: '2026-09-30', dueDate: '2026-11-30', createdAt: '2026-12-01' };
const invoice = { paidOn: '2026-10-19', sentAt: '2026-09-30', createdAt: '2026-12-01' };

test.each([
  ['the day of payment', bill, '2026-10-19'],
  ['the day on it', { ...bill, paidOn: null }, '2026-09-30'],
  ['the day it was due', { ...bill, paidOn: '', billedOn: null }, '2026-11-30'],
  ['the day it was put in', { ...bill, paidOn: null, billedOn: null, dueDate: 'end of month' }, '2026-12-01'],
  ['the day of payment', invoice, '2026-10-19'],
  ['the day it was sent', { ...invoice, paidOn: null }, '2026-09-30'],
])('a paper counts as paid on %s', (_, paper, day) => expect(dayPaid(paper)).toBe(day));

test('a bill keeps the receipt with which it was ticked off, whatever else comes from that firm', async () => {
  const feed = { payee: 'Ridge Feeds', amount: 120, dueDate: '' };
  const paid = { supplier: 'Ridge Feeds', total: 120 };
  const may = await addBill({ ...feed, billedOn: '2026-05-05' });
  const byCard = await addReceipt({ ...paid, spentAt: '2026-05-20' });
  await setPaidOn('bill', may, '2026-05-20');
  const pairs = async () => {
    const found = receiptsForBills(await listReceipts(), await listBills());
    return Object.fromEntries([...found].map(([receipt, { id }]) => [receipt.id, id]));
  };
  const counter = await addReceipt({ ...paid, spentAt: '2026-05-02' });
  expect(await pairs()).toEqual({ [byCard]: may });
  const april = await addBill({ ...feed, billedOn: '2026-04-05' });
  expect(await pairs()).toEqual({ [byCard]: may, [counter]: april });
});
