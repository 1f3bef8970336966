import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { save } from '@/lib/store/db';
import { insert } from '@/lib/store/rows';
import { addBill } from './bills';
import { countToRefile, countVatToFill, itemsToRefile, setLineVat, vatToFill } from './bookChecks';
import { addReceipt, listReceipts } from './receipts';
import { setVatScheme } from './vatAndYearEnd';

freshFarm();

test('a registered farm is asked for missing VAT, latest first, and never about a bill that waits to be checked', async () => {
  await addReceipt({ supplier: 'Old', spentAt: '2026-01-01', total: 5 });
  await addReceipt({ supplier: 'New', spentAt: '2026-03-01', total: 5 });
  await addReceipt({ supplier: 'No total', spentAt: '2026-03-01' });
  await addReceipt({ supplier: 'Done', spentAt: '2026-03-01', total: 5, vat: 0 });
  await addBill({ payee: 'Between', dueDate: '2026-05-01', amount: 7, billedOn: '2026-02-01' });
  const waiting = {
    id: 'w',
    payee: 'Waiting',
    dueDate: 'x',
    amount: 9,
    paid: 0,
    confirmed: 0,
    createdAt: '2026-01-01',
  };
  await save((db) => insert(db, 'bills', waiting));

  const asked = await vatToFill();
  expect(asked.map(({ kind, supplier, total, date }) => [kind, supplier, total, date])).toEqual([
    ['receipt', 'New', 5, '2026-03-01'],
    ['bill', 'Between', 7, '2026-02-01'],
    ['receipt', 'Old', 5, '2026-01-01'],
  ]);
  expect(await countVatToFill()).toBe(3);
  await setLineVat('receipt', asked[0]!.id, 3.456);
  await setLineVat('bill', asked[1]!.id, 0);
  expect((await listReceipts()).find(({ supplier }) => supplier === 'New')?.vat).toBe(3.46);
  expect(await vatToFill()).toEqual([asked[2]]);
  await setLineVat('receipt', asked[0]!.id, null);
  expect(await vatToFill()).toEqual([asked[0], asked[2]]);
  await setVatScheme('flat');
  expect([await vatToFill(), await countVatToFill()]).toEqual([[], 0]);
});

test('what is filed under nothing or "other" is asked about, receipts first', async () => {
  expect(await countToRefile()).toEqual({ count: 0, total: 0 });
  await addBill({
    payee: 'Bill',
    dueDate: '2026-05-01',
    billedOn: 'March',
    category: '',
    enterprise: 'Beef',
    amount: 0.1,
  });
  await addReceipt({ supplier: 'Old', spentAt: '2026-01-01', category: 'other', enterprise: '', total: 0.2 });
  await addReceipt({ supplier: 'New', spentAt: '2026-03-01' });
  await addReceipt({ supplier: 'Filed', spentAt: '2026-03-01', category: 'feed', total: 5 });
  expect(await itemsToRefile()).toMatchObject([
    { kind: 'receipt', supplier: 'New' },
    { kind: 'receipt', supplier: 'Old', enterprise: null, photoPath: null },
    { kind: 'bill', supplier: 'Bill', enterprise: 'Beef', date: new Date().toISOString().slice(0, 10) },
  ]);
  expect(await countToRefile()).toEqual({ count: 3, total: 0.3 });
});
