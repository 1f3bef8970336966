import { expect, test } from 'vitest';
import { farmAtHmrc } from '@/dev/atHmrc';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { addDays, addMonths, daysBetween, todayIso } from '@/lib/base/days';
import { draftReturn, obligations, submitReturn, type VatPeriod } from '@/lib/books/vat/returns';
import { NO_BILL } from '@/lib/money/totals/billsPaid';
import { write } from '@/lib/store/db';
import { addBill, deleteBill, updateBill } from '@/lib/store/money/bills';
import { setBusinessProfile } from '@/lib/store/money/business';
import { addInvoiceRec, deleteInvoice, listInvoices } from '@/lib/store/money/invoices';
import { setBillPaid, setPaidOn } from '@/lib/store/money/payments';
import { addReceipt, deleteReceipt } from '@/lib/store/money/receipts';
import { update } from '@/lib/store/rows';

freshFarm();
const host = freshHost();

/** The last day of the first of two quarters. */
let end: string;
const day = (after: number) => addDays(end, after);

const feed = { payee: 'Border Feeds', amount: 1200, vat: 200, category: 'feed', dueDate: '2030-01-01' };
const bill = (after: number) => addBill({ ...feed, billedOn: day(after) });
const receipt = (after: number) =>
  addReceipt({ supplier: 'Border Feeds Ltd', total: 1200, vat: 200, category: 'feed', spentAt: day(after) });
const invoice = (sentAt = end, total = 600) => {
  const [amount, vat] = [(total * 5) / 6, total / 6];
  const items = [{ description: 'Baling', amount, vat, vatPct: 20, qty: null, unit: null, rate: null, field: null }];
  return addInvoiceRec({ number: 'INV-0001', recipient: 'The Grange', total, items, sentAt });
};
const countBy = (vatAccounting: 'cash' | 'standard') => setBusinessProfile({ vatAccounting });

/** Works a quarter's return out, and sends it. Gives what it owes and claims. */
async function fileReturn(period: VatPeriod) {
  const { vat } = await draftReturn(period);
  expect(vat.ready).toBe(true);
  await submitReturn({ ...period, owed: vat.owed });
  return [vat.boxes.vatDueSales, vat.boxes.vatReclaimedCurrPeriod];
}

type Case = [string, 'cash' | 'standard', () => Promise<string | void>, (id: string) => Promise<unknown>, number[][]];

/** What is written down before the first of two returns goes, and what after it; and what each owes and claims. */
const CASES: Case[] = [
  [
    'a receipt, whose bill comes',
    'standard',
    () => receipt(-4),
    () => bill(1),
    [
      [0, 200],
      [0, 0],
    ],
  ],
  [
    'a receipt, whose bill comes',
    'cash',
    () => receipt(-4),
    () => bill(1),
    [
      [0, 200],
      [0, 0],
    ],
  ],
  [
    'a bill, whose receipt comes',
    'standard',
    () => bill(0),
    () => receipt(9),
    [
      [0, 200],
      [0, 0],
    ],
  ],
  [
    'a bill and an invoice typed in late',
    'standard',
    async () => {},
    () => Promise.all([bill(0), invoice()]),
    [
      [0, 0],
      [100, 200],
    ],
  ],
  [
    'a bill paid after a change to cash accounting',
    'standard',
    () => bill(0),
    async (id) => {
      await countBy('cash');
      await setPaidOn('bill', id, day(1));
    },
    [
      [0, 200],
      [0, 0],
    ],
  ],
  [
    'a bill from before these returns, paid after a change to cash accounting',
    'standard',
    () => bill(-100),
    async (id) => {
      await countBy('cash');
      await setPaidOn('bill', id, day(1));
    },
    [
      [0, 0],
      [0, 0],
    ],
  ],
  [
    'a bill unpaid before a change from cash accounting',
    'cash',
    () => bill(0),
    () => countBy('standard'),
    [
      [0, 0],
      [0, 200],
    ],
  ],
  [
    'a bill ticked off late',
    'cash',
    () => bill(-9),
    (id) => setPaidOn('bill', id, day(-2)),
    [
      [0, 0],
      [0, 200],
    ],
  ],
  [
    'a bill whose VAT is put right after it was claimed',
    'standard',
    () => bill(0),
    (id) => updateBill(id, { ...feed, vat: 20 }),
    [
      [0, 200],
      [0, -180],
    ],
  ],
  [
    'a bill renamed, so that its receipt no longer looks like it',
    'standard',
    async () => {
      await receipt(-4);
      return bill(-9);
    },
    (id) => updateBill(id, { ...feed, payee: 'Wye Mill' }),
    [
      [0, 200],
      [0, 200],
    ],
  ],
  [
    'a bill that isn’t paid after all',
    'cash',
    async () => {
      const id = await bill(-9);
      await setPaidOn('bill', id, day(-2));
      return id;
    },
    (id) => setBillPaid(id, false),
    [
      [0, 200],
      [0, -200],
    ],
  ],
  [
    'a bill unpaid at a change to cash accounting',
    'standard',
    () => bill(0),
    () => countBy('cash'),
    [
      [0, 200],
      [0, 0],
    ],
  ],
  [
    'a receipt that turns out to be for no bill',
    'standard',
    async () => {
      await bill(-9);
      return receipt(-4);
    },
    (id) => write((db) => update(db, 'receipts', id, { note: NO_BILL })),
    [
      [0, 200],
      [0, 200],
    ],
  ],
  [
    'a receipt deleted for its bill',
    'standard',
    () => receipt(-4),
    async (id) => {
      await deleteReceipt(id);
      await bill(1);
    },
    [
      [0, 200],
      [0, 0],
    ],
  ],
  [
    'a bill deleted for its receipt',
    'standard',
    () => bill(0),
    async (id) => {
      await deleteBill(id);
      await receipt(9);
    },
    [
      [0, 200],
      [0, 0],
    ],
  ],
  [
    'a receipt deleted for its copy',
    'standard',
    () => receipt(-4),
    async (id) => {
      await deleteReceipt(id);
      await receipt(-4);
    },
    [
      [0, 200],
      [0, 0],
    ],
  ],
  [
    'an invoice deleted and sent anew',
    'standard',
    invoice,
    async () => {
      await deleteInvoice((await listInvoices())[0]!.id);
      await invoice(day(20), 300);
    },
    [
      [100, 0],
      [-50, 0],
    ],
  ],
  [
    'a regular bill typed in late, of which the receipt was in',
    'standard',
    async () => {
      for (const day of [-86, -25]) await bill(day);
      for (const day of [-71, -41, -10]) await receipt(day);
    },
    () => bill(-56),
    [
      [0, 600],
      [0, 0],
    ],
  ],
  [
    'two bills of a kind, the first paid by a receipt',
    'standard',
    () => receipt(-4),
    async () => {
      await bill(1);
      await bill(31);
    },
    [
      [0, 200],
      [0, 200],
    ],
  ],
];

test.each(CASES)(
  'VAT counts in one return, as the books have it: %s (%s)',
  async (_, accounting, before, after, told) => {
    const first = await farmAtHmrc(accounting);
    ({ end } = first);
    const id = (await before()) ?? '';
    const returns = [await fileReturn(first)];
    await after(id);
    for (const months of [4, 7]) {
      host.clock.daysAhead = daysBetween(todayIso(), addMonths(end, months));
      const [next] = await obligations();
      returns.push(await fileReturn(next!));
    }
    expect(returns).toEqual([...told, [0, 0]]);
  },
);
