import { expect, test } from 'vitest';
import { dayAfter, fmtDate, fmtInvoiceNumber, fmtMoney, fmtQty, fmtRange, toIsoDay, unitLabel } from './format';

test.each([
  [undefined, undefined, ''],
  ['soon', undefined, 'soon'],
  ['2025-03-07T10:00:00Z', undefined, '07/03/2025'],
  [' 7.3.25 ', undefined, '07/03/2025'],
  ['13/13/2025', undefined, '13/13/2025'],
  ['30 days', '2025-01-15', '14/02/2025'],
  ['1 Day', '31/12/2024', '01/01/2025'],
  ['30 days', undefined, '30 days'],
  ['30 days', 'soon', '30 days'],
  ['1000 days', '2025-01-15', '1000 days'],
])('the day %s, counted from %s, is written %s', (text, base, written) => {
  expect(fmtDate(text, base)).toBe(written);
});

test.each([
  ['29/02/2024', '2024-02-29'],
  ['29/02/2023', null],
  ['31/04/2025', null],
  ['5-3-25', '2025-03-05'],
  ['2025-3-5', null],
  ['2025-13-01', null],
  [null, null],
])('what is typed as %s is stored as %s', (typed, stored) => {
  expect(toIsoDay(typed)).toBe(stored);
});

test.each([
  ['2024-12-31', 1, '2025-01-01'],
  ['31/01/2025', 30, '2025-03-02'],
  ['2025-02-30', 0, '2025-03-02'],
  ['2025-03-30', -30, '2025-02-28'],
  ['soon', 1, null],
  ['2025-01-01', NaN, null],
])('%s and %s days is %s', (day, days, sum) => {
  expect(dayAfter(day, days)).toBe(sum);
});

test.each([
  ['2025-03-03', '2025-03-14', '03–14/03/2025'],
  ['2025-02-27', '2025-03-02', '27/02–02/03/2025'],
  ['2024-12-30', '2025-01-02', '30/12/2024–02/01/2025'],
  ['2025-03-03', '3/3/25', '03/03/2025'],
  ['2025-03-03', '', '03/03/2025'],
  ['', '2025-03-14', '14/03/2025'],
  ['after harvest', null, 'after harvest'],
  [null, null, ''],
])('from %s to %s is %s', (from, to, span) => {
  expect(fmtRange(from, to)).toBe(span);
});

test.each([
  [12.5, '£12.50'],
  [-20, '−£20.00'],
  [-1234567.891, '−£1,234,567.89'],
  [999.999, '£1,000.00'],
  [-0.004, '£0.00'],
  ['ten', '£0.00'],
  [null, '£0.00'],
])('the amount %s is written %s', (amount, written) => {
  expect(fmtMoney(amount)).toBe(written);
});

test.each([
  [12.3, 'ha', '12.30'],
  [3, 'bales', '3'],
  [12.34, 'Cubic metre ', '12.3'],
  [2.5, 'Tonnes', '2.50'],
  [1500, 'each', '1,500'],
  [-1500, 'each', '-1,500'],
  [-0.001, 'ha', '0.00'],
  [1234.5, 'buckets', '1,234.50'],
  [null, 'ha', ''],
  ['', 'ha', ''],
  [Infinity, 'ha', ''],
])('%s %s is written %s', (value, unit, written) => {
  expect(fmtQty(value, unit)).toBe(written);
});

test('units and invoice numbers', () => {
  expect([unitLabel('cubic metre'), unitLabel(' buckets ')]).toEqual(['m³', 'buckets']);
  expect([fmtInvoiceNumber(7), fmtInvoiceNumber(12345)]).toEqual(['INV-0007', 'INV-12345']);
});
