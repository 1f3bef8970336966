import { expect, test } from 'vitest';
import { cleanVrn } from './vatNumber';

test.each([
  ['gb 980.7806-84', '980780684'], // sums to a multiple of 97
  ['434031439', '434031439'], // so does this, with the 55 that newer numbers are short of
  ['GB434 0314 94 001', '434031494001'],
  ['434031495', null],
  ['434031495001', null],
  ['4340314940', null],
  ['GBGB434031494', null],
  ['434031494GB', null],
  [undefined, null],
])('%s is the VAT number %s', (typed, digits) => expect(cleanVrn(typed)).toBe(digits));
