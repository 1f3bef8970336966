import { expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { save, select } from '@/lib/store/db';
import { insert } from '@/lib/store/rows';
import { dropEmailedTwins, looksLike, payeeKey, sameBill, samePayee } from './billMatching';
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

const ridge = 'Ridge Feeds';
const typed = { payee: ridge, amount: 684.5, dueDate: '2027-01-30' };
const mail = { ...typed, reference: 'RF-7001', billedOn: '2026-12-13' };

test.each([
  ['goes', typed, mail],
  ['goes', typed, { ...mail, payee: 'Ridge Feeds Ltd', amount: '684.50', dueDate: undefined, due_date: '02/02/2027' }],
  ['goes', mail, { ...mail, reference: 'rf 7001' }],
  ['goes', mail, { ...mail, reference: '7001' }],
  ['goes', mail, { ...mail, reference: 'RF7001', payee: 'Northern Agri' }],
  // One thing differs, or isn't on both.
  ['looks like it', { ...typed, billedOn: '2026-12-15' }, mail],
  ['looks like it', { ...mail, dueDate: '2027-01-25' }, mail],
  ['looks like it', { ...typed, dueDate: '2027-01-25', billedOn: '2026-12-16' }, mail],
  ['looks like it', { ...mail, dueDate: 'soon' }, { ...mail, dueDate: 'soon' }],
  ['looks like it', { ...typed, amount: null }, mail],
  // Enough does to say nothing.
  ['waits', typed, { ...mail, amount: 684.51 }],
  ['waits', typed, { ...mail, payee: 'Northern Agri' }],
  ['waits', { ...mail, reference: 'Feed' }, { ...mail, reference: 'Feed', payee: 'Northern Agri' }],
  ['waits', mail, { ...mail, reference: 'RF-7044' }],
  ['waits', mail, { ...mail, reference: 'RF-700' }],
  ['waits', typed, { ...mail, dueDate: '2027-02-03' }],
  ['waits', { ...typed, dueDate: '2027-01-25', billedOn: '2026-12-17' }, mail],
  // An account number, on the bills of two months
  ['waits', { ...mail, dueDate: '2026-12-30', billedOn: '2026-11-13' }, mail],
])('an e-mailed bill %s: %o is kept, and %o came', (outcome, kept, emailed) => {
  expect([sameBill(kept, emailed), sameBill(emailed, kept)]).toEqual(Array(2).fill(outcome === 'goes'));
  expect([looksLike(kept, emailed), looksLike(emailed, kept)]).toEqual(Array(2).fill(outcome !== 'waits'));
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
