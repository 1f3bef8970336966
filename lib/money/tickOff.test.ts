import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { todayIso } from '@/lib/base/days';
import { addBill, getBill } from '@/lib/store/money/bills';
import { setBusinessProfile } from '@/lib/store/money/business';
import { addInvoiceRec, listInvoices } from '@/lib/store/money/invoices';
import { addReceipt } from '@/lib/store/money/receipts';
import { dayToTickOff, tickOff } from './tickOff';

freshFarm();

test('a bill was paid on its receipt’s day; for others the farmer is asked on cash accounting', async () => {
  const march = { payee: 'Ridge Feeds Ltd', amount: 99.99, dueDate: '', billedOn: '2026-03-01' };
  const [paid, open] = [await addBill(march), await addBill({ ...march, billedOn: '2026-04-01' })];
  await addReceipt({ supplier: 'Ridge Feeds', total: 99.99, spentAt: '2026-04-20' }); // for the older one
  await addInvoiceRec({ number: 'INV-0001', recipient: 'a@b.example', total: 99.99 });
  const invoice = (await listInvoices())[0]!.id;
  const days = async () => [
    await dayToTickOff('bill', paid),
    await dayToTickOff('bill', open),
    await dayToTickOff('invoice', invoice),
  ];
  expect(await days()).toEqual(['2026-04-20', todayIso(), todayIso()]);
  await setBusinessProfile({ vatAccounting: 'cash' });
  expect(await days()).toEqual(['2026-04-20', null, null]);

  await wholeOrNot(() => tickOff('bill', open, '2026-04-21'));
  await tickOff('bill', open, '2026-05-01'); // on a phone that still shows it
  expect(await getBill(open)).toMatchObject({ paid: 1, paidOn: '2026-04-21' });
});
