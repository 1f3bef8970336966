/*
 * Checks how typed lines become amounts, tax and totals, and how a sent line becomes a draft
 * again. A table of drafts runs through `invoiceSums`, with `carriesTax` deciding whether tax is
 * added at all. A further test looks at the finished items in full. The last ones turn sent lines
 * back into drafts, and one charges those drafts again to see that nothing has changed.
 */
import { describe, expect, test } from 'vitest';
import type { VatScheme } from '@/lib/store/money/vatAndYearEnd';
import {
  blankLine,
  carriesTax,
  defaultPct,
  invoiceSums,
  lineFromSent,
  priceOf,
  type InvoiceLineDraft,
} from './invoiceLines';

type Typed = Partial<InvoiceLineDraft>;
/**
 * The row's own values are spread last, so it can replace the percentage or the description;
 * without a description `invoiceSums` would drop the line.
 */
const typed = (lines: Typed[], scheme: VatScheme = 'registered') =>
  lines.map((line) => ({ ...blankLine(defaultPct(scheme)), description: 'Baling', ...line }));

const HUNDRED = Array.from({ length: 100 }, (_, i) => ({ qty: String(i + 1), rate: '0.33' }));

// Tax is rounded on each line, not on the sum: three lines of 0.01 at 20% add 0.002 each, so 0,
// where 0.03 taxed at once would add 0.01.
test.each<[string, Typed[], goods: number, vat: number, total: number, scheme?: VatScheme, registered?: boolean]>([
  ['quantity times rate', [{ qty: '2,5', rate: '40' }], 100, 20, 120],
  ['thousands', [{ amount: '1,250.50' }], 1250.5, 250.1, 1500.6],
  ['a thousand bales at 12.5p', [{ qty: '1,000', rate: '0.125' }], 125, 25, 150],
  ['a quantity without a rate', [{ qty: '3', amount: '50' }], 50, 10, 60],
  ['tax that is rounded', [{ amount: '33.33' }], 33.33, 6.67, 40],
  ['tax of less than half a penny', [{ amount: '0.01' }, { amount: '0.01' }, { amount: '0.01' }], 0.03, 0, 0.03],
  [
    'mixed rates',
    [
      { amount: '99.99' },
      { amount: '10.10', vatPct: '5' },
      { amount: '7.77', vatPct: '' },
      { amount: '3', vatPct: '17.5' },
    ],
    120.86,
    21.04,
    141.9,
  ],
  ['a discount', [{ amount: '200' }, { amount: '-50' }], 150, 30, 180],
  ['half pennies', [{ qty: '3', rate: '0.125', vatPct: '' }], 0.38, 0, 0.38],
  ['a half penny lost in the product', [{ amount: '1.005', vatPct: '' }], 1, 0, 1],
  ['typed parts of a penny, on each line', [{ amount: '10.006' }, { amount: '10.006' }], 20.02, 4, 24.02],
  ['a hundred lines', HUNDRED, 1666.5, 333.3, 1999.8],
  ['an amount without words', [{ amount: '10' }, { description: ' ', amount: '99' }], 10, 2, 12],
  ['flat rate', [{ amount: '500' }], 500, 20, 520, 'flat', true],
  ['flat rate, customer not registered', [{ amount: '500' }], 500, 0, 500, 'flat', false],
  ['not registered', [{ amount: '500', vatPct: '20' }], 500, 0, 500, 'none'],
])('%s', (_, lines, goods, vat, total, scheme, registered) => {
  const sums = invoiceSums(typed(lines, scheme), carriesTax(scheme ?? 'registered', registered));
  expect(sums).toMatchObject({ goods, vat, total });
  // Whoever adds up the printed lines comes to the same.
  const pence = sums.items.reduce((sum, line) => sum + Math.round((line.amount + line.vat) * 100), 0);
  // Both sides are rounded to whole pence, since decimals added in floating point can drift.
  expect(pence).toBe(Math.round(total * 100));
});

test('what is sent says how a measured line was charged, and names only fields that are on the invoice', () => {
  // Quantity and rate win over the typed amount of 1: 6 × 86 = 516. The second line has no rate,
  // so its 50 stands and its quantity and unit are sent as null.
  const lines = typed([
    { description: ' Mowing ', detail: ' ', qty: '6', unit: 'hour', rate: '86', amount: '1', field: 'Long Meadow' },
    { detail: ' 4 ft ', qty: '3', unit: 'bale', amount: '50', field: 'Sold field' },
  ]);
  expect(invoiceSums(lines, true, ['Long Meadow']).items).toEqual([
    {
      description: 'Mowing',
      amount: 516,
      vat: 103.2,
      vatPct: 20,
      qty: 6,
      unit: 'hour',
      rate: 86,
      field: 'Long Meadow',
    },
    {
      description: 'Baling',
      detail: '4 ft',
      amount: 50,
      vat: 10,
      vatPct: 20,
      qty: null,
      unit: null,
      rate: null,
      field: null,
    },
  ]);
});

// Where no percentage was kept it is worked out from the tax, 42 / 210 being 20%. Without both a
// quantity and a rate above zero, the line comes back as a plain amount.
describe('a line of an earlier invoice', () => {
  test.each([
    [
      { amount: 210, vat: 42 },
      { amount: '210.00', qty: '', rate: '', vatPct: '20' },
    ],
    [
      { qty: 6, rate: 86, unit: 'hours' },
      { amount: '', qty: '6', rate: '86.00', unit: 'hour', vatPct: '' },
    ],
    [
      { qty: 1, rate: null, amount: 30 },
      { amount: '30.00', qty: '' },
    ],
    [
      { qty: 0, rate: 12, amount: 30 },
      { amount: '30.00', qty: '' },
    ],
    [
      { qty: 3, rate: 2, unit: 'pallets', vatPct: 5 },
      { unit: 'pallets', vatPct: '5' },
    ],
  ])('%o comes back as %o', (sent, draft) =>
    expect(lineFromSent({ description: 'Baling', ...sent })).toMatchObject(draft),
  );

  test('charges the same again, however fine its rate', () => {
    // A rate cut to two decimals would be 0.13 and charge 130.00 for the thousand, not 125.00.
    const first = invoiceSums(typed([{ qty: '1000', unit: 'bale', rate: '0.125' }, { amount: '-12.5' }]), true);
    expect(invoiceSums(first.items.map(lineFromSent), true)).toEqual(first);
    expect(first.items[0]?.amount).toBe(priceOf(1000, 0.125));
  });
});
