import { expect, test } from 'vitest';
import { sameTag, tagKey } from './compareTags';

test.each([
  ['uk 341234 100017', 'UK341234100017', true, true],
  ['12-3', '123', false, true], // two animals in the records, one to a reader
  ['826341234100017', 'UK341234100017', false, false],
])('%s and %s', (one, other, alikeInRecords, alikeWhenRead) => {
  expect([tagKey(one) === tagKey(other), sameTag(one, other)]).toEqual([alikeInRecords, alikeWhenRead]);
});
