import { expect, test } from 'vitest';
import { phoneLooksRight, tidyPhone, waNumber } from './phone';

test.each([
  ['07700 900123', '07700900123', true],
  ['+44 (0)7700-900.123', '+4407700900123', true],
  ['0044 7700 900123', '00447700900123', true],
  ['0163296001', '0163296001', true],
  ['016329600', '016329600', false],
  ['7700 900123', '7700900123', false],
  ['07700 900123 x', '07700900123', false],
])('%s is read as %s', (typed, tidy, right) => {
  expect([tidyPhone(typed), phoneLooksRight(typed)]).toEqual([tidy, right]);
});

test.each(['07700 900123', '+44 7700 900123', '0044 7700 900123', '+44 (0)7700 900123', '44 (0)7700 900123'])(
  '%s opens the right chat',
  (phone) => expect(waNumber(phone)).toBe('447700900123'),
);
