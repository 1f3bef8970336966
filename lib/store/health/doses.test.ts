import { expect, test } from 'vitest';
import { fmtTotals, isEach, parseDose } from './doses';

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
  ['2 x 20ml', 40, 'ml'],
  ['2x2,5 L each', 5000, 'ml'],
  ['120 × 2.5ml', 300, 'ml'],
])('%s is %d in %s', (text, quantity, unit) => expect(parseDose(text)).toEqual({ quantity, unit }));

test.each([
  ...['10 ml/50kg', '2 x 5 ml/50kg', '2 ml per 10 kg', '1 per 50kg', '0 ml', 'half a bottle', '', null],
  ...['20ml x 3 days', '20ml for 3 days', '20ml x3', '20ml daily', '10ml i/m, 5ml s/c', '300ml (2.5ml each)'],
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
