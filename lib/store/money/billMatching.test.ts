import { expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { save, select } from '@/lib/store/db';
import { insert } from '@/lib/store/rows';
import { dropEmailedTwins, payeeKey, sameBill, samePayee } from './billMatching';
import { addBill, billsToCheck, listBills, type BillRecord } from './bills';

freshFarm();

test.each([
  ['A & B Haulage Ltd', 'A and B Haulage', true],
  ['The Trading Company Ltd', 'The Trading Company Ltd', false],
  ['Ridg', 'Ridge Feeds', false],
  ['Ridge', 'RIDGE Feeds (Northern) plc', true],
  ['Ridge Feeds', 'Feeds Ridge', false],
  [null, undefined, false],
])('%s and %s are one payee: %s', (a, b, same) => {
  expect(samePayee(a, b)).toBe(same);
  expect(samePayee(b, a)).toBe(same);
});

test('a payee is compared without company words and signs', () => {
  expect(payeeKey('A & B Haulage Ltd')).toBe('abhaulage');
});

const [ridge, other] = ['Ridge Feeds', 'Hill Vets'];
test.each([
  // With references
  [true, { payee: ridge, reference: 'INV-391' }, { payee: 'Ridge Feeds Ltd', reference: 'inv 391' }],
  [true, { payee: ridge, reference: 'INV-391' }, { payee: ridge, reference: '391' }],
  [false, { payee: ridge, reference: 'INV-391' }, { payee: ridge, reference: 'INV-39' }],
  [false, { payee: ridge, reference: 'INV-391' }, { payee: ridge, reference: '91/INV' }],
  [false, { payee: ridge, reference: 'INV-391' }, { payee: other, reference: '391' }],
  [true, { payee: ridge, reference: 'A-7712', amount: 50 }, { payee: ridge, reference: 'A7712' }],
  [false, { payee: ridge, reference: 'A-7712', amount: 50 }, { payee: ridge, reference: 'A7712', amount: 50.01 }],
  [
    false, // an account number, on two months' bills
    { payee: ridge, reference: 'AC77120', amount: 50, dueDate: '2026-01-01' },
    { payee: ridge, reference: 'AC77120', amount: 50, dueDate: '2026-02-01' },
  ],
  [false, { payee: ridge, reference: 'AB12', amount: 5 }, { payee: other, reference: 'ab12', amount: 5 }],
  [true, { payee: ridge, reference: '2024-118A', amount: 5 }, { payee: other, reference: '2024-118A', amount: '5.00' }],
  [false, { payee: ridge, reference: '2024-118A' }, { payee: other, reference: '2024-118A' }],
  [
    false, // and on two weeks' of one day of payment
    { payee: ridge, reference: 'AC77120', amount: 50, dueDate: '2026-01-31', billedOn: '2026-01-02' },
    { payee: ridge, reference: 'AC77120', amount: 50, dueDate: '2026-01-31', billedOn: '2026-01-09' },
  ],
  // Without
  [
    true,
    { payee: ridge, amount: 120, dueDate: '2026-01-30' },
    { payee: ridge, amount: 120.004, due_date: '02/02/2026' },
  ],
  [false, { payee: ridge, amount: 120, dueDate: '2026-01-30' }, { payee: ridge, amount: 120, dueDate: '2026-02-03' }],
  [false, { payee: ridge, amount: 120, dueDate: 'soon' }, { payee: ridge, amount: 120, dueDate: 'soon' }],
  [false, { payee: ridge, dueDate: '2026-01-30' }, { payee: ridge, dueDate: '2026-01-30' }],
])('the same bill: %s, for %o and %o', (same, a, b) => {
  expect(sameBill(a, b)).toBe(same);
  expect(sameBill(b, a)).toBe(same);
});

const email = (bill: Partial<BillRecord> & { id: string }) =>
  save((db) =>
    insert(db, 'bills', {
      ...{ payee: ridge, amount: 80, dueDate: '2026-03-01', paid: 0, confirmed: 0, source: 'email', createdAt: 'x' },
      ...bill,
    }),
  );

test('a bill that was put in by hand stands for one e-mailed bill, not for the next of the same sum too', async () => {
  await addBill({ payee: ridge, amount: 80, dueDate: '2026-03-01', billedOn: '2026-02-01' });
  await email({ id: 'copy', reference: 'RF-7001', docPath: 'copy.pdf' });
  await email({ id: 'next', reference: 'RF-7044' });
  expect(await dropEmailedTwins()).toBe(1);
  expect(await dropEmailedTwins()).toBe(0);
  expect(await billsToCheck()).toMatchObject([{ id: 'next' }]);
  const kept = { confirmed: 1, reference: 'RF-7001', docPath: 'copy.pdf' };
  expect(await listBills()).toContainEqual(expect.objectContaining(kept));
});

test('an e-mailed bill that the farm keeps already is dropped with its crop inputs; two that wait both stay', async () => {
  await email({ id: 'one' });
  await email({ id: 'two' });
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  expect(await dropEmailedTwins()).toBe(0);
  expect(notice).not.toHaveBeenCalled();

  await addBill({ payee: 'Ridge Feeds Ltd', amount: 80, dueDate: '2026-03-02' });
  await addBill({ payee: 'Hill Vets', dueDate: '2026-03-02' });
  await email({ id: 'other', amount: 81 });
  await email({ id: 'unpriced', amount: null });
  const input = { id: 'seed', kind: 'seed', product: 'Barley', purchasedAt: 'x', createdAt: 'x', billId: 'two' };
  await save((db) => insert(db, 'crop_inputs', { ...input, confirmed: 0 }));
  notice.mockClear();
  expect(await dropEmailedTwins()).toBe(2);
  expect(notice).toHaveBeenCalledTimes(1);
  expect((await listBills()).filter((bill) => bill.source).map((bill) => bill.id)).toEqual(['other', 'unpriced']);
  expect(await select(undefined, 'SELECT id FROM pending_deletes ORDER BY id')).toEqual(
    ['one', 'seed', 'two'].map((id) => ({ id })),
  );
});
