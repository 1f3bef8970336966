import { expect, test } from 'vitest';
import { cornersOf, measure, polygonOf, type Outline, type Point } from '@/lib/store/land/outlines';
import { fewerCorners, redrawn, restOf } from './corners';

/** A point so many metres east and north of a place on the equator. */
const m = (east: number, north: number): Point => [east / 111_320, north / 110_540];

const square = [m(0, 0), m(100, 0), m(100, 100), m(0, 100)];

test.each<[string, Point[], number[]]>([
  ['four corners as they come', [m(0, 0), m(1, 0), m(1, 1), m(0, 1)], [0, 1, 2, 3]],
  // The side is 100 m long: a corner 18 m off it makes 900 m².
  [
    'a corner that makes less than 900 m² away',
    [...square.slice(0, 1), m(50, -17.9), ...square.slice(1)],
    [0, 2, 3, 4],
  ],
  ['a corner that makes more stays', [...square.slice(0, 1), m(50, -18.1), ...square.slice(1)], [0, 1, 2, 3, 4]],
  ['of two that make as little, the first goes first', [m(0, 0), m(50, 0), ...square.slice(1), m(0, 50)], [0, 2, 3, 4]],
  ['no fewer than four are left', [m(0, 0), m(1, 0), m(2, 0), m(2, 1), m(1, 2), m(0, 1)], [0, 2, 4, 5]],
])('%s', (_what, corners, left) => expect(fewerCorners(corners)).toEqual(left.map((i) => corners[i])));

/** In squares of 100 m. */
const size = (outline: Outline) => measure(outline).areaHa / measure(polygonOf(square)).areaHa;

/** The ring of a square, closed. */
const ring = (west: number, south: number, side: number) =>
  polygonOf([m(west, south), m(west + side, south), m(west + side, south + side), m(west, south + side)])
    .coordinates[0]!;

test('redrawing the outside of one part leaves the other parts and the holes where they are', () => {
  const pond = ring(10, 10, 20);
  const wood = ring(70, 70, 20);
  const meadow = [ring(500, 0, 50), ring(510, 10, 10)];
  const field: Outline = { type: 'MultiPolygon', coordinates: [[ring(0, 0, 100), pond, wood], meadow] };
  // 100 × 100 less two ponds of 20 × 20, and 50 × 50 less 10 × 10
  expect(size(field)).toBeCloseTo((10_000 - 800 + 2_500 - 100) / 10_000, 4);

  // The field is now 200 m long and 60 m wide: the wood lies outside.
  const corners = [m(0, 0), m(200, 0), m(200, 60), m(0, 60)];
  const after = redrawn(field, corners);
  expect(after).toEqual({ type: 'MultiPolygon', coordinates: [[polygonOf(corners).coordinates[0], pond], meadow] });
  expect(size(after)).toBeCloseTo((12_000 - 400 + 2_500 - 100) / 10_000, 4);
  expect(cornersOf(after)).toEqual(corners);
  expect(restOf(field)).toEqual({ type: 'MultiPolygon', coordinates: [meadow, [pond], [wood]] });
});

test('an outline of one ring is replaced by what is drawn', () => {
  expect(redrawn(polygonOf(square), square.slice(1))).toEqual(polygonOf(square.slice(1)));
  expect(redrawn(null, square)).toEqual(polygonOf(square));
  expect(restOf(polygonOf(square))).toBeNull();
});
