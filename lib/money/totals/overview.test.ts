import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { addDays, todayIso } from '@/lib/base/days';
import { write } from '@/lib/store/db';
import { addBill, confirmBill } from '@/lib/store/money/bills';
import { addInvoiceRec } from '@/lib/store/money/invoices';
import { setBillPaid } from '@/lib/store/money/payments';
import { addReceipt } from '@/lib/store/money/receipts';
import { insert } from '@/lib/store/rows';
import { billsLine, invoicesLine, moneyOverview, receiptsLine } from './overview';

freshFarm();

test('the tab tells first of what the farmer has to do', async () => {
  const today = todayIso();
  const lines = async () => {
    const money = await moneyOverview();
    const { sub, value, urgent, show } = billsLine(money);
    return [receiptsLine(money), invoicesLine(money).value, sub, value, urgent, show];
  };
  const none = 'Snap receipts as you get them — the pile stops existing.';
  const months = 'Due, paid and receipts, by month';
  expect(await lines()).toEqual([none, '£0.00', months, '£0.00', false, undefined]);

  await addReceipt({ supplier: 'Store', total: 41.2, spentAt: today });
  await addReceipt({ supplier: 'Store', total: null, spentAt: today });
  await addInvoiceRec({ number: '1', recipient: 'me@example.com', total: 10 });
  const dueToday = await addBill({ payee: 'Vets', amount: 120, dueDate: today });
  const rest = ['2 receipts filed · £41.20 recorded', '1 unpaid'];
  expect(await lines()).toEqual([...rest, '£120.00 outstanding', '1 to pay', false, 'due']);

  const late = await addBill({ payee: 'Vets', dueDate: addDays(today, -1) });
  const emailed = {
    id: 'e',
    payee: 'Feeds',
    amount: 7,
    dueDate: '2020-01-01',
    paid: 0,
    confirmed: 0,
    createdAt: today,
  };
  await write((db) => insert(db, 'bills', emailed));
  expect(await lines()).toEqual([...rest, "1 came in by email — say if it's right", '1 overdue', true, 'check']);

  await confirmBill('e');
  for (const id of ['e', late, dueToday]) await setBillPaid(id, true);
  expect(await lines()).toEqual([...rest, months, '£127.00', false, undefined]);
});
