import { expect, test } from 'vitest';
import { breedChips, crossOf, readChoice, SHEEP_BREEDS, tapBreed, typeBreed } from './breedChoice';

test.each([
  ['cattle', 'LIMX', { breed: 'LIM', isCross: true, isTyped: false }],
  ['cattle', 'DEX', { breed: 'DEX', isCross: false, isTyped: false }],
  ['cattle', 'Limousin X', { breed: 'Limousin X', isCross: false, isTyped: true }],
  ['cattle', '', { breed: '', isCross: false, isTyped: false }],
  ['sheep', 'Texel', { breed: 'Texel', isCross: false, isTyped: false }],
  ['sheep', 'texel', { breed: 'texel', isCross: false, isTyped: true }],
])('%s “%s”', (species, value, choice) => expect(readChoice(species, value)).toEqual(choice));

test('a tap chooses a breed or takes it back, and a cross stays a cross where there is one', () => {
  const taps = [
    ['', 'LIM', 'LIM'],
    ['LIM', 'LIM', ''],
    ['LIMX', 'CH', 'CHX'],
    ['CHX', 'CH', ''],
    ['LIMX', 'HIG', 'HIG'],
    ['Stabiliser', 'AA', 'AA'],
  ] as const;
  for (const [value, tapped, chosen] of taps) expect(tapBreed('cattle', value, tapped)).toBe(chosen);
});

test.each([
  ['limousin ', 'LIM'],
  ['Shorthorn', 'SH'],
  ['Dexter', 'DEX'],
  ['Limousin X', 'LIMX'],
  ['Hereford cross', 'HEX'],
  ["Blonde d'Aquitaine", 'BA'],
  ['Stabiliser', 'Stabiliser'],
  [' Li', ' Li'],
  ['', ''],
])('typed, “%s” is %s', (text, breed) => {
  expect(typeBreed('cattle', text)).toBe(breed);
  expect(typeBreed('sheep', text)).toBe(text);
});

test('Dexter and Highland have no cross, and no half of a code makes one', () => {
  expect(['LIM', 'BA', 'DEX', 'HIG', 'DE', 'LIMX'].map(crossOf)).toEqual(['LIMX', 'BAX', null, null, null, null]);
});

test('a chosen breed is always among the chips', () => {
  expect(breedChips('cattle', 'SIM', false)).toMatchObject({ all: false, chips: { length: 6 } });
  expect(breedChips('cattle', 'HOLX', false).chips).toContainEqual({ key: 'HOL', label: 'Holstein' });
  expect(breedChips('sheep', '', true).chips).toHaveLength(SHEEP_BREEDS.length);
});
