import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { save } from '@/lib/store/db';
import { addBill, type BillRecord } from '@/lib/store/money/bills';
import { addReceipt } from '@/lib/store/money/receipts';
import { insert } from '@/lib/store/rows';
import { countLine, dueLine, emailedLine, looksLikeStatement, readBillLists, alikeLine } from './billLists';
import { listAsked } from './tabs';

freshFarm();

test.each([
  [undefined, undefined, 'bills', 'paid', 'Paid by month'],
  ['receipts', 'paid', 'bills', 'paid', 'Paid by month'],
  ['bills', 'check', 'bills', 'check', 'Bills to check'],
  ['bills', 'due', 'bills', 'due', 'Bills to pay'],
  ['bills', 'toString', 'bills', null, 'Paid by month'],
  ['invoices', 'due', 'invoices', 'due', 'Invoices unpaid'],
  ['invoices', undefined, 'invoices', 'paid', 'Invoices paid'],
  ['invoices', 'check', 'invoices', null, 'Invoices paid'],
  ['milk', 'due', null, null, 'Receipts'],
  [['bills', 'invoices'], 'due', null, null, 'Receipts'],
])('kind %s and show %s ask for %s, %s: “%s”', (kind, show, list, tab, title) =>
  expect(listAsked(kind, show)).toEqual({ kind: list, tab, title }),
);

const bill = (more: Partial<BillRecord>) => ({ amount: 12.5, dueDate: '2026-05-10', ...more }) as BillRecord;

test.each([
  ['2026-05-09', 'OVERDUE — 09/05/2026 · £12.50'],
  ['2026-05-10', 'Due 10/05/2026 · £12.50'],
  ['2026-02-30', 'Due 30/02/2026 · £12.50'],
  ['1 month end', 'Due 1 month end · £12.50'],
  ['', '£12.50'],
])('on 10 May a bill due “%s” reads “%s”', (dueDate, line) =>
  expect(dueLine(bill({ dueDate }), '2026-05-10')).toBe(line),
);

test('a credit note is never overdue', () =>
  expect(dueLine(bill({ amount: -120 }), '2026-06-10')).toBe('Due 10/05/2026 · −£120.00'));

test('an e-mailed bill says who sent it, and whether it looks like a statement', () => {
  expect(emailedLine(bill({ sender: 'a@b.example' }))).toBe('Due 10/05/2026 · from a@b.example');
  expect(emailedLine(bill({ paid: 1 }))).toBe('Already paid');
  expect(looksLikeStatement(bill({ subject: 'Your Statement for May' }))).toBe(true);
  expect(looksLikeStatement(bill({ reference: 'STATEMENT 12' }))).toBe(true);
  expect(looksLikeStatement(bill({ subject: 'Invoice 12' }))).toBe(false);
});

test('a bill waits to be approved, then to be paid, and is then filed with the receipts', async () => {
  const day = '2026-05-01';
  await save(async (db) => {
    for (const [id, confirmed, paid, dueDate] of [
      ['emailed', 0, 0, day],
      ['emailed, paid', 0, 1, day],
      ['late', 1, 0, '2026-04-01'],
      ['due', 1, 0, day],
      ['paid', 1, 1, 'end of month'],
    ] as const)
      await insert(db, 'bills', { id, payee: id, amount: 10, dueDate, paid, confirmed, createdAt: day });
  });
  await addReceipt({ supplier: 'Store', total: 5, spentAt: day });
  const { toCheck, toPay, months, nothing } = await readBillLists();
  expect([toCheck, toPay].map((list) => list.map(({ id }) => id))).toEqual([
    ['emailed', 'emailed, paid'],
    ['late', 'due'],
  ]);
  expect(months.map(({ label, list, total }) => [label, countLine(list), total])).toEqual([
    ['May 2026', '1 bill · 1 receipt', 15],
  ]);
  expect(nothing).toBe(false);
});

test('an e-mailed bill that looks like a kept one says so', async () => {
  const ridge = { payee: 'Ridge Feeds', amount: 684.5, dueDate: '2027-01-31' };
  await addBill({ ...ridge, billedOn: '2026-12-15' });
  const emailed = { ...ridge, billedOn: '2026-12-13', paid: 0, confirmed: 0, source: 'email', createdAt: 'x' };
  await save((db) => insert(db, 'bills', { ...emailed, id: 'copy' }));
  await save((db) => insert(db, 'bills', { ...emailed, id: 'other', amount: 70 }));
  const { toCheck, alikeOf } = await readBillLists();
  const lines = toCheck.map((bill) => [bill.id, alikeOf.get(bill) && alikeLine(alikeOf.get(bill)!, bill)]);
  const words =
    'Looks like one you have: Ridge Feeds, £684.50, due 31/01/2027, dated 15/12/2026. This one is dated 13/12/2026. ';
  expect(Object.fromEntries(lines)).toEqual({
    copy: `${words}If it's the same, this one is “Not a bill”.`,
    other: undefined,
  });
});
