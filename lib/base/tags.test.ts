import { expect, test } from 'vitest';
import { isSheepTag, spacedTag, tagFromIso, tagParts, tidyTag } from './tags';

test.each([
  ['uk 341234 100017', 'UK341234100017'],
  ['UK-341234-100017', 'UK341234100017'],
  ['UK34123410001', null],
  ['FR341234100017', null],
  [null, null],
])('%s is the tag %s', (text, tag) => {
  expect(tidyTag(text)).toBe(tag);
});

test.each([
  ['826341234100017', 'UK341234100017'],
  ['372341234100017', null],
  ['826 341234100017', null],
])('the electronic number %s is the tag %s', (number, tag) => {
  expect(tagFromIso(number)).toBe(tag);
});

test('a tag is split as it is printed', () => {
  expect(tagParts('UK341234100017')).toEqual({ small: 'UK 341234', big: '100017' });
  expect(tagParts('uk0 123456 00001')).toEqual({ small: 'UK0 123456', big: '00001' });
  expect([spacedTag('UK341234100017'), spacedTag('Daisy')]).toEqual(['UK 341234 100017', 'Daisy']);
});

test('sheep tags begin with UK0', () => {
  expect([isSheepTag('uk0 123456 00001'), isSheepTag('UK341234100017')]).toEqual([true, false]);
});
