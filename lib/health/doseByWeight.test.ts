import { expect, test } from 'vitest';
import { doseFor, doseWords } from './doseByWeight';

test.each([
  ['284', '1', '10', '28.4 ml'],
  ['284', '2,5', '50', '14.2 ml'],
  ['600', '1', '1', '600 ml'],
  ['2500', '1', '1', '2,500 ml'],
  ['1,200', '1', '50', '24 ml'], // a bull
  ['3', '.5', '50', '0.03 ml'],
  ['0', '1', '10', null],
  ['-5', '-1', '10', null],
  ['284', '', '10', null],
  ['284', 'ml', '10', null],
] as const)('%s kg at %s ml per %s kg: %s', (weight, rate, per, words) => {
  const ml = doseFor({ weight, rate, per });
  expect(ml && doseWords(ml)).toBe(words);
});
