import { expect, test } from 'vitest';
import { animal } from '@/dev/animals';
import { matchTags, scansLine, searched, wandLine } from './picking';

const cow = animal({ id: 'cow', tag: 'UK 349217 100128' });
const twin = animal({ id: 'twin', tag: 'UK349217100128' });
const steer = animal({ id: 'steer', tag: 'UK349217128001' });
const calf = animal({ id: 'calf', tag: '', damTag: 'UK 349217 100555' });
const herd = [steer, cow, twin, calf];

test.each([
  ['1 28', ['cow', 'twin', 'steer']], // the end of a tag is what is read off an ear
  ['uk349217 1280', ['steer']],
  ['0555', ['calf']],
  ['untagged', ['calf']],
  ['  ', ['steer', 'cow', 'twin', 'calf']],
  ['999', []],
])('a search for %j finds %j', (typed, found) => {
  expect(searched(herd, typed).map(({ id }) => id)).toEqual(found);
});

const here = { arriving: false, adding: false };
const adding = { arriving: false, adding: true };
const arriving = { arriving: true, adding: true };
const [KNOWN, OTHER, NEW, NEWER] = ['UK349217100128', 'UK349217128001', 'UK999999100001', 'UK999999100002'];

test.each([
  [[KNOWN], here, '✓ UK 349217 100128 picked', '✓ UK 349217 100128 picked'],
  [[KNOWN, OTHER], here, '✓ UK349217128001 picked', '✓ 2 animals picked'],
  [[KNOWN, NEW], here, `${NEW} isn't on your farm`, `✓ UK 349217 100128 picked · ${NEW} isn't on your farm`],
  [
    [NEW, NEWER],
    adding,
    `${NEW}, ${NEWER} aren't on your farm — added as new`,
    `${NEW}, ${NEWER} aren't on your farm — added as new`,
  ],
  [[NEW], arriving, `Added — ${NEW}`, '1 added'],
  [[NEW, NEWER], arriving, `2 added — ${NEW}, ${NEWER}`, '2 added'],
])('of %j the farmer hears what was picked and what isn’t here', (tags, picking, wand, scans) => {
  const matched = matchTags(herd, tags);
  expect(matched.found).not.toContain(twin); // the first with a tag counts
  expect(wandLine(matched, picking)).toBe(wand);
  expect(scansLine(matched, [], picking)).toBe(scans);
});

test('barcodes without a tag are told, and none at all say nothing', () => {
  const nothing = matchTags(herd, []);
  expect(scansLine(nothing, ['123'], here)).toBe('No tag numbers in those barcodes.');
  expect(scansLine(nothing, [], here)).toBe('');
});
