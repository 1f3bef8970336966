import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { addBill, listBills } from '@/lib/store/money/bills';
import { setPaidOn } from '@/lib/store/money/payments';
import { addReceipt, listReceipts } from '@/lib/store/money/receipts';
import { receiptsForBills } from './billsPaid';

freshFarm();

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
