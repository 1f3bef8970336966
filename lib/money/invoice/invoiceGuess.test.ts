/*
 * Checks that `guessInvoiceBooks` goes by the words of the lines first, and by the customer's
 * latest sorted invoice only when the lines are blank or absent. One shared history serves a table
 * of line texts, where null means no guess.
 */
import { expect, test } from 'vitest';
import type { InvoiceRecord } from '@/lib/store/money/invoices';
import { guessInvoiceBooks } from './invoiceGuess';

const invoice = (sentAt: string, category: string, enterprise: string | null, ...lines: string[]) =>
  ({
    ...{ customerName: 'Hill Top ', sentAt, category, enterprise },
    items: JSON.stringify(lines.map((description) => ({ description }))),
  }) as InvoiceRecord;

/**
 * May is passed over because 'invoiced' doesn't count as sorted, and June is another customer's,
 * so blank lines fall back on April's 'schemes'.
 */
const EARLIER = [
  invoice('2026-01-01', 'livestockSales', 'Sheep', '40 lambs'),
  invoice('2026-02-01', 'livestockSales', 'Beef', '3 steers'),
  invoice('2026-03-01', 'livestockSales', 'Mixed', '3 steers', 'Ewes'),
  invoice('2026-04-01', 'schemes', null, 'Advice'),
  invoice('2026-05-01', 'invoiced', 'Wrong', 'Hay'),
  { ...invoice('2026-06-01', 'cropSales', 'Theirs', 'Hay'), customerName: 'Other' },
];

// 'Lambs' skips March, whose lines name both cattle and sheep, and takes 'Sheep' from January;
// 'Livestock' names no species, so the latest sale, 'Mixed', will do.
test.each([
  [['Hay'], 'cropSales', ''],
  [['Round baling hay', ''], 'contracting', ''],
  [['20 store cattle'], 'livestockSales', 'Beef'],
  [['Lambs'], 'livestockSales', 'Sheep'],
  [['Lambs', 'A cow'], 'livestockSales', 'Mixed'],
  [['Pigs'], 'livestockSales', ''],
  [['Livestock'], 'livestockSales', 'Mixed'],
  [['Hedgelaying, 3 hrs', 'Concrete'], 'contracting', ''],
  [['Cattle haulage'], null, ''],
  [['Hay', 'Lambs'], null, ''],
  [['Consultancy'], null, ''],
  [['Haystack'], null, ''],
  [[' '], 'schemes', ''],
  [[], 'schemes', ''],
])('an invoice to Hill Top for %o is %s of "%s"', (lines, category, enterprise) => {
  const guess = guessInvoiceBooks(' hill top', lines, EARLIER);
  expect(guess && [guess.category, guess.enterprise]).toEqual(category && [category, enterprise]);
});

test('nobody knows a customer without a name', () => {
  const nameless = { ...EARLIER[3]!, customerName: null };
  expect(guessInvoiceBooks('', [], [nameless])).toBeNull();
});
