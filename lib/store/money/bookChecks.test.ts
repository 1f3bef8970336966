import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { save } from '@/lib/store/db';
import { setMeta } from '@/lib/store/meta';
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

test('VAT is asked for of the days on which the farm was registered, and of no others', async () => {
  const days = ['2026-04-30', '2026-05-01', '2026-08-31', '2026-09-01'];
  for (const spentAt of days) await addReceipt({ supplier: 'Shop', spentAt, total: 5 });
  await addReceipt({ supplier: 'Shop', spentAt: '30/06/2026', total: 5 }); // as typed
  const asked = async (scheme: string, vatBefore: string, lastReturnTo?: string) => {
    await setVatScheme(scheme);
    await setMeta('vatBefore', vatBefore);
    return (await vatToFill(lastReturnTo)).map(({ date }) => date);
  };
  const [before, first, last, after] = days;
  expect(await asked('registered', 'none 2026-05-01')).toEqual([after, last, '2026-06-30', first]);
  expect(await countVatToFill()).toBe(4);
  const both = 'none 2026-05-01 registered 2026-09-01';
  expect(await asked('flat', both)).toEqual([]);
  expect(await asked('flat', both, last)).toEqual([last, '2026-06-30', first]);
  expect(await asked('flat', '', '2026-06-30')).toEqual(['2026-06-30', first, before]); // nobody said since when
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
