import { expect, test } from 'vitest';
import { addCode, NO_CODES } from './codesRead';
import { putScan, putScans, takeScan, takeScans } from './scanned';

test('each code counts once, each tag is listed once, and the last five others are kept', () => {
  const first = addCode(NO_CODES, ' 826341234100017 ');
  expect(addCode(first, '826341234100017')).toBe(first);
  expect(addCode(first, ' ')).toBe(first);
  const codes = ['UK341234100017', 'UK341234200018 UK341234300019', 'a', 'b', 'c', 'd', 'e', 'f'];
  const { tags, unread } = codes.reduce(addCode, first);
  expect(tags).toEqual(['UK341234100017', 'UK341234200018']);
  expect(unread).toEqual(['b', 'c', 'd', 'e', 'f']);
});

test('only the form that asked gets what was read, and once', () => {
  putScan('dam', 'old');
  putScan('dam', 'new');
  putScans('picker-1', ['UK341234100017']);
  expect([takeScan('calf'), takeScan('dam'), takeScan('dam')]).toEqual([null, 'new', null]);
  expect([takeScans('picker-2'), takeScans('picker-1')]).toEqual([null, { tags: ['UK341234100017'], unread: [] }]);
});
