import { expect, test } from 'vitest';
import { animal } from '@/dev/animals';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { calfBreed, calfFrom, motherPicks, newBirth, possibleMothers } from './birth';

const TODAY = '2026-10-05';
const cow = (tag: string, more: Partial<AnimalRecord> = {}) =>
  animal({ id: tag, tag, sex: 'female', dob: '2020-03-01', breed: 'LIM', ...more });

test('females of a year or more, or of unknown age, may have calved', () => {
  const animals = [
    cow('old'),
    cow('year', { dob: '2025-10-05' }),
    cow('young', { dob: '2025-10-06' }),
    cow('unknown', { dob: null }),
    cow('bull', { sex: 'male' }),
    cow('ewe', { species: 'sheep' }),
  ];
  expect(possibleMothers(animals, TODAY).map(({ tag }) => tag)).toEqual(['old', 'year', 'unknown']);
});

test('a part of a tag finds her, those that end with it first', () => {
  const herd = ['UK 341234 103115', 'UK341234100311', 'UK341234200018'].map((tag) => cow(tag));
  const found = (typed: string) => motherPicks(typed, herd).cows.map(({ tag }) => tag);
  expect(found('0 311')).toEqual([herd[1]!.tag, herd[0]!.tag]);
  expect(motherPicks('3', herd)).toEqual({ cows: [], line: expect.stringMatching(/^3 cows and heifers on the farm/) });
  expect(motherPicks('999', herd).line).toBe('No cow on the farm with that in her tag.');
  expect(motherPicks('uk341234103115', herd)).toEqual({ cows: [] });
  expect(
    motherPicks(
      '34',
      Array.from({ length: 9 }, (_, i) => cow(`34${i}`)),
    ).cows,
  ).toHaveLength(6);
});

test.each([
  ['LIM', 'LIM', 'LIM'],
  ['LIM', 'Limousin', 'LIM'],
  ['LIM', 'LIMX', 'LIMX'],
  ['LIM', undefined, 'LIMX'],
  ['HIG', 'LIM', 'HIG'],
  ['DE', 'LIM', 'DE'],
  ['Stabiliser', 'LIM', 'Stabiliser'],
  ['', 'LIM', null],
])('sire %s, dam %s: the calf is %s', (sire, dam, calf) => {
  expect(calfBreed(sire, dam === undefined ? undefined : { breed: dam })).toBe(calf);
});

test('the calf is written down with the tags as they were typed, in capitals', () => {
  const answers = { ...newBirth(TODAY), damTag: ' uk 341234 100311', sire: 'LIM' };
  expect(calfFrom(answers, [cow('UK341234100311')])).toEqual({
    calfTag: '',
    damTag: 'UK 341234 100311',
    species: 'cattle',
    sex: 'female',
    dob: TODAY,
    breed: 'LIM',
  });
});

test.each([
  ['341234 300114', 'UK341234300114'],
  ['uk-341234-300114', 'UK341234300114'],
  ['826341234300114', 'UK341234300114'],
  ['300114 ', '300114'],
  ['ie 22 123456 7', 'IE 22 123456 7'],
])('a tag typed as %s is written down as %s', (typed, tag) => {
  const { calfTag, damTag } = calfFrom({ ...newBirth(TODAY), calfTag: typed, damTag: typed }, []);
  expect([calfTag, damTag]).toEqual([tag, tag]);
});

test.each([
  ['0311', 'UK 341234 100311', 'LIM'],
  ['11', '11', 'LIMX'], // two cows
  ['1003', '1003', 'LIMX'], // not the end
  ['999', '999', 'LIMX'],
])('a mother typed as %s is %s', (typed, damTag, breed) => {
  const herd = [cow('UK341234100311'), cow('UK341234200411')];
  expect(calfFrom({ ...newBirth(TODAY), damTag: typed, sire: 'LIM' }, herd)).toMatchObject({ damTag, breed });
});
