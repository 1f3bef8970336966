/*
 * Pins down how a draft's corners and side middles become handles, which handle a finger gets, and
 * which features the map draws. Positions are plain screen numbers here, so no map is needed.
 */
import { expect, test } from 'vitest';
import type { Point } from '@/lib/store/land/outlines';
import { draftFeatures, handleAt, handlesAt, middlesOf } from './draft';

const SQUARE: Point[] = [
  [0, 0],
  [4, 0],
  [4, 4],
  [0, 4],
];

// The last side wraps round by `(3 + 1) % 4 = 0`, so [0, 4] and [0, 0] give [0, 2].
test('a side’s middle is the plain average of its corners, also of the side that leads back to the first', () =>
  expect(middlesOf(SQUARE)).toEqual([
    [2, 0],
    [4, 2],
    [2, 4],
    [0, 2],
  ]));

// A corner at the left of the finger, and the middle of its side at the right.
test.each([
  ['the corner, though the middle is nearer by 7', 27, 20, { i: 0, mid: false }],
  ['the middle, nearer by 8', 28, 20, { i: 0, mid: true }],
  ['the corner, where both are as near', 20, 20, { i: 0, mid: false }],
  ['the middle, where the corner is out of reach', 44, 43, { i: 0, mid: true }],
  ['nothing, where both are out of reach', 44, 44, null],
])('a finger takes %s', (_, toCorner, toMiddle, taken) => {
  // A middle costs 8 more than its distance. At 27 and 20 the corner wins, 27 against 28; at 28
  // and 20 both cost 28, and the middle wins because middles come first in the list. Reach is
  // strict: 44 is already out.
  const handle = handleAt(handlesAt([[100 - toCorner, 50]], [[100 + toMiddle, 50]]), [100, 50]);
  expect(handle && { i: handle.i, mid: handle.mid }).toEqual(taken);
});

// Middles need a closed area as well as `editable`: two corners give none, three give 3 middles
// and 3 corners, hence 6 points.
test.each([
  ['two corners of an area', SQUARE.slice(0, 2), true, true, ['LineString', 'Point', 'Point']],
  ['a line of three', SQUARE.slice(0, 3), false, false, ['LineString', 'Point', 'Point', 'Point']],
  ['an area that is still tapped out', SQUARE.slice(0, 3), true, false, ['Polygon', 'Point', 'Point', 'Point']],
  ['one to adjust, with its middles', SQUARE.slice(0, 3), true, true, ['Polygon', ...Array<string>(6).fill('Point')]],
])('%s', (_, draft, isArea, editable, drawn) => {
  const features = draftFeatures(draft, isArea, editable).features as { geometry: { type: string } }[];
  expect(features.map(({ geometry }) => geometry.type)).toEqual(drawn);
});
