import { expect, test } from 'vitest';
import { looksLikeChd, parseChd } from './herdFile';

const HEADER = 'CHD0042,H,12/345/6789,05/03/2025,1';
const COW = '1,A,,UK 341234 100017, limx ,f ,01/04/2021,UK341234000001,,Big Dave,12/05/2022,';

/** One animal, with some of its fields changed. */
const animal = (changes: Record<number, string>) =>
  parseChd(Object.assign(COW.split(','), changes).join(',')).animals[0];

test('a herd file is read whole', () => {
  const file = parseChd(`\n${HEADER}\r\n${COW}\r\n2,A,,UK341234200018,ZZ,M,,,,,\r\n\r\n3,X,\r\n9,T,2\r\n`);
  expect(file).toEqual({
    reference: 'CHD0042',
    exportedOn: '2025-03-05',
    declaredCount: 2,
    ok: true,
    animals: [
      {
        tag: 'UK 341234 100017',
        species: 'cattle',
        sex: 'female',
        dob: '2021-04-01',
        breed: 'Limousin X',
        damTag: 'UK341234000001',
        sire: 'Big Dave',
        movedOn: '2022-05-12',
      },
      expect.objectContaining({ tag: 'UK341234200018', sex: 'male', breed: 'ZZ', dob: null, damTag: null, sire: null }),
    ],
  });
});

test.each([
  ['no trailer', COW, true],
  ['a trailer without a number', `${COW}\n9,T,`, true],
  ['a trailer that counts more', `${COW}\n9,T,2`, false],
  ['a trailer that counts none', `${COW}\n9,T,0`, false],
  ['an animal without a tag', `${COW}\n2,A,,,LIM,F\n9,T,2`, false],
  ['no animals', `${HEADER}\n9,T,0`, false],
  ['no text', '', false],
])('with %s, the file is in order: %s', (_, text, ok) => {
  expect(parseChd(text).ok).toBe(ok);
});

test.each([
  ['1/3/2023', null],
  ['2023-03-01', null],
  ['01/03/23', null],
  ['31/02/2024', '2024-02-31'],
  [' 01/03/2023 ', '2023-03-01'],
])('a birth on %s is read as %s', (written, day) => {
  expect(animal({ 6: written })?.dob).toBe(day);
});

test.each([
  [`\n ${HEADER}\n${COW}`, true],
  ['ref,H,chd,05/03/2025,1', true],
  ['ref,H,12/345/6789,05/03/2025,1', false],
  ['CHD,H,1,2', false],
  ['CHD,h,1,2,3', false],
  [`${COW}\n${HEADER}`, false],
  ['', false],
])('%j looks like a herd file: %s', (text, looks) => {
  expect(looksLikeChd(text)).toBe(looks);
});
