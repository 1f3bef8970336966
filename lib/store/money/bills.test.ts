import { expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { addDays, todayIso } from '@/lib/base/days';
import { save, select } from '@/lib/store/db';
import { cropInputs, inputsForBill } from '@/lib/store/land/cropInputs';
import { insert, update } from '@/lib/store/rows';
import { addBill, billsToCheck, confirmBill, deleteBill, dueBills, getBill, listBills, updateBill } from './bills';
import { setBillPaid, setPaidOn } from './payments';

freshFarm();

const emailed = (id: string, dueDate: string) =>
  save(async (db) => {
    const createdAt = '2026-01-01T00:00:00.000Z';
    await insert(db, 'bills', { id, payee: 'Vet', dueDate, paid: 0, confirmed: 0, source: 'email', createdAt });
    const input = { kind: 'seed', product: 'Barley', purchasedAt: dueDate, billId: id, createdAt };
    await insert(db, 'crop_inputs', { ...input, id: `${id}-waiting`, confirmed: 0 });
    await insert(db, 'crop_inputs', { ...input, id: `${id}-checked`, confirmed: 1 });
  });

test('bills due are the unpaid, checked ones up to the last day, overdue ones too', async () => {
  const inDays = (days: number) => addDays(todayIso(), days);
  await addBill({ payee: 'last day', dueDate: inDays(7) });
  await addBill({ payee: 'too late', dueDate: inDays(8) });
  await addBill({ payee: 'overdue', dueDate: inDays(-300) });
  await addBill({ payee: 'credit note', amount: -120, dueDate: inDays(0) });
  await addBill({ payee: 'words', dueDate: ' 00 end of month ' });
  await addBill({ payee: 'no such day', dueDate: '2020-02-31' });
  await setBillPaid(await addBill({ payee: 'paid', dueDate: inDays(1) }), true);
  await emailed('unchecked', inDays(1));
  expect((await dueBills()).map((bill) => bill.payee)).toEqual(['overdue', 'last day']);
  expect((await listBills()).at(-1)).toMatchObject({ payee: 'paid', paidOn: todayIso() });
});

test('due dates stored as typed become days, once and with one notice', async () => {
  const ids = [
    await addBill({ payee: 'Vet', dueDate: '30/09/2026' }),
    await addBill({ payee: 'Feed', dueDate: 'soon' }),
  ];
  expect((await listBills()).map((bill) => bill.dueDate)).toEqual(['2026-09-30', 'soon']);
  await save((db) => db.run(`UPDATE bills SET dueDate = '1/2/26' WHERE id = ?`, ids[0]!));
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  expect((await dueBills()).map((bill) => bill.dueDate)).toEqual(['2026-02-01']);
  await listBills();
  expect(notice).toHaveBeenCalledTimes(1);
});

test('a correction keeps what it is not given, but for the VAT', async () => {
  const bill = { payee: 'Vet', dueDate: '2026-05-01', amount: 10, vat: 2, category: 'vet', enterprise: 'Beef' };
  const id = await addBill(bill);
  await updateBill(id, { payee: 'Vets', dueDate: '2/5/26', amount: 12, enterprise: '' });
  expect(await getBill(id)).toMatchObject({
    payee: 'Vets',
    dueDate: '2026-05-02',
    amount: 12,
    vat: null,
    category: 'vet',
    enterprise: '',
  });
});

test.each([
  [-120, 20, -20],
  [120, 20, 20],
  [120, 2000, null],
])('an e-mailed bill of £%d with VAT of %d is approved with VAT of %s', async (amount, vat, booked) => {
  await emailed('bill', '2026-01-02');
  await save((db) => update(db, 'bills', 'bill', { amount, vat }));
  await confirmBill('bill');
  expect(await getBill('bill')).toMatchObject({ confirmed: 1, vat: booked });
});

test('checking or deleting an e-mailed bill takes its waiting crop inputs along, with one notice each', async () => {
  await emailed('right', '2026-01-02');
  await emailed('wrong', '2026-01-03');
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  await confirmBill('right');
  await deleteBill('wrong');
  expect(notice).toHaveBeenCalledTimes(2);
  expect(await billsToCheck()).toEqual([]);
  expect((await inputsForBill('right')).map((input) => input.confirmed)).toEqual([1, 1]);
  expect((await cropInputs()).map((input) => input.id)).toContain('wrong-checked');
  expect(await select(undefined, 'SELECT id FROM pending_deletes ORDER BY id')).toEqual([
    { id: 'wrong' },
    { id: 'wrong-waiting' },
  ]);
});

test('a bill is marked paid only on a day that the calendar has', async () => {
  const id = await addBill({ payee: 'Vet', dueDate: '2026-05-01' });
  for (const day of ['2026-4-1', '2026-02-31', '']) await setPaidOn('bill', id, day);
  expect(await getBill(id)).toMatchObject({ paid: 0, paidOn: null });
  await setPaidOn('bill', id, '2026-04-01');
  expect(await getBill(id)).toMatchObject({ paid: 1, paidOn: '2026-04-01' });
  await setBillPaid(id, false);
  expect(await getBill(id)).toMatchObject({ paid: 0, paidOn: null });
});
