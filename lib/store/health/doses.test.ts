import { expect, test } from 'vitest';
import { doseOfEach, fmtTotals, isEach, parseDose } from './doses';

test.each([
  ['5 ml', 5, 'ml'],
  ['2.5 L', 2500, 'ml'],
  ['2,5 l', 2500, 'ml'],
  ['1,000 ml', 1000, 'ml'],
  ['1,000.5 ml', 1000.5, 'ml'],
  ['0,125 l', 125, 'ml'],
  ['.5 ml', 0.5, 'ml'],
  ['20 cc', 20, 'ml'],
  ['1 kg', 1000, 'g'],
  ['3 x tubes', 3, 'tubes'],
  ['give 1 bolus', 1, 'boluses'],
  ['3 sprays', 3, 'sprays'],
  ['4', 4, ''],
  ['4 each', 4, ''],
  ['4 x', 4, ''],
  ['4 a head', 4, ''],
  ['2.5ml per head', 2.5, 'ml'],
  ['10ml i/m', 10, 'ml'],
])('%s is %d in %s', (text, quantity, unit) => expect(parseDose(text)).toEqual({ quantity, unit }));

test.each([
  ...['10 ml/50kg', '2 x 5 ml/50kg', '2 ml per 10 kg', '1 per 50kg', '0 ml', 'half a bottle', '', null],
  ...['2 x 20ml', '120 × 2.5ml', '20ml x 3 days', '20ml x3', '10ml i/m, 5ml s/c', '300ml (2.5ml each)'],
  ...['1½ tubes', '2 and a half ml', '20ml twice', '20ml daily', '20 ml each day', '5ml/kg', '1 tube each quarter'],
])('%s is no amount', (text) => expect(parseDose(text)).toBeNull());

test.each([
  ['2.5ml each', true],
  ['2,5 ML EACH, over the tongue', true],
  ['2.5ml s/c each', true],
  ['2.5ml (each)', true],
  ['4 each', true],
  ['each ewe 2.5ml', true],
  ['2.5ml ea', true],
  ['2.5ml a head', true],
  ['2.5 ml per head', true],
  ['2.5ml/head', true],
  ['2 x 20ml each', true],
  ['120 x 2.5ml', false],
  ['5 ml in the head', false],
  ['2.5ml', false],
  ['5 ml, reached with the long gun', false],
  [null, false],
])('%s: for each animal, %s', (text, each) => expect(isEach(text)).toBe(each));

test('on a line about several animals a dose is said to be each one’s', () => {
  const written = ['2.5ml', ' 3 x 20ml ', '5ml/10kg', '2.5ml a head', ' ', null];
  expect(written.map(doseOfEach)).toEqual(['2.5ml each', '3 x 20ml each', '5ml/10kg each', '2.5ml a head', ' ', null]);
});

test('totals read in the order of their units, those without one last', () => {
  const totals = new Map([
    ['', 2],
    ['tubes', 3],
    ['ml', 1500],
  ]);
  expect(fmtTotals(totals)).toBe('1,500 ml + 3 tubes + 2 (no unit written)');
  expect(fmtTotals(new Map([['ml', 1 / 3]]))).toBe('0.33 ml');
  expect(fmtTotals(new Map())).toBe('');
});
