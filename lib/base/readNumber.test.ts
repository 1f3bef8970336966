import { expect, test } from 'vitest';
import { exactNumber, isUnread, readCount, readNumber } from './readNumber';

test.each([
  ['1,250.00', 1250],
  ['1,050,000', 1_050_000],
  ['12 000', 12_000],
  ['12\u00a0000,5', 12_000.5],
  ['2,5', 2.5],
  ['0,125', 0.125],
  ['1234,567', 1234.567],
  ['1,2500', 1.25],
  ['.5', 0.5],
  ['12.5 t', 12.5],
  ['£ 1,200', 1200],
  ['-£3', -3],
  ['−£1,234.50', -1234.5],
  ['0', 0],
  ['', null],
  ['t 12', null],
  ['-', null],
  [null, null],
])('“%s” is %s', (typed, number) => expect(readNumber(typed)).toBe(number));

test('animals are counted in whole numbers', () => {
  expect(['3', '2 ', '', '0', '-1', 'two'].map(readCount)).toEqual([3, 2, 0, 0, 0, 0]);
});

test('typed money that is more than one sum doesn’t read', () => {
  const sums = ['', ' £ ', '0', '£1,240.50', '1 240,50', '−120', '.5', '12.'];
  const others = ['€1240', 'EUR 50', '50 EUR', '5k', '50p', '1.240,50', '12 50', '120.00-', 'x'];
  expect([...sums, ...others].filter(isUnread)).toEqual(others);
});

test.each([
  ['£1,250.50', 1250.5],
  ['− 12 000', -12_000],
  [' £ ', null],
  ['2,5', NaN],
  ['1.250', NaN],
  ['12 t', NaN],
])('“%s” is exactly %s', (typed, number) => expect(exactNumber(typed)).toBe(number));
