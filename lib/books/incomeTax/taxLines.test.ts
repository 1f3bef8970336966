import { expect, test } from 'vitest';
import { taxLines } from './taxLines';

test('a calculation reads from the profit down to what is to pay', () => {
  const lines = taxLines({
    ...{ profit: 60_000, totalIncome: 59_000, taxableIncome: 46_430 },
    ...{ incomeTax: 11_032, class4: 2436.6, class2: 0, totalDue: 13_468.6 },
    detail: {
      ...{ broughtForwardLossesUsed: 1000, personalAllowance: 12_570, lossesApplied: 0 },
      taxBands: [
        { name: 'BRT', income: 37_700, rate: 20, tax: 7540 },
        { name: 'XYZ', income: 8730, rate: 40, tax: 3492 },
      ],
      class4Bands: [{ name: 'BRT', income: 37_700, rate: 6, amount: 2262 }],
    },
  });
  expect(lines.map(({ label, amount, strong }) => `${strong ? '= ' : ''}${label} ${amount}`)).toEqual([
    'Farm profit 60000',
    'Losses from earlier years used 1000',
    'Total income 59000',
    'Personal Allowance 12570',
    '= Taxable income 46430',
    'Basic rate: £37,700.00 at 20% 7540',
    'XYZ: £8,730.00 at 40% 3492',
    '= Income Tax 11032',
    'Class 4 NI: £37,700.00 at 6% 2262',
    '= Class 4 National Insurance 2436.6',
    '= Total to pay 13468.6',
  ]);
});
