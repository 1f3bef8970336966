import { expect, test } from 'vitest';
import { breedCode, breedName } from './breeds';

test.each([
  ['limousin', 'LIM'],
  ['Limousin X', 'LIMX'],
  ['Blonde X', 'BAX'],
  ['Dexter', 'DEX'],
  ['aax', 'AAX'],
  ['Limo', 'Limo'],
  ['', ''],
])('the breed %s has the code %s', (breed, code) => {
  expect(breedCode(breed)).toBe(code);
});

test('a breed without a code is named as it is held', () => {
  expect([breedName('BA'), breedName('ZZ')]).toEqual(['Blonde d’Aquitaine', 'ZZ']);
});
