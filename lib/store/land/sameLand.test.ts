import { expect, test } from 'vitest';
import type { Outline, Point } from './outlines';
import { landFinder } from './sameLand';

/** The ring of a box in metres, about a gatepost near Ledbury. */
type Box = [west: number, south: number, east: number, north: number];
const at = (east: number, north: number): Point => [-2.4 + east / 68_640, 52 + north / 111_270];
const ring = ([west, south, east, north]: Box): Point[] =>
  [at(west, south), at(east, south), at(east, north), at(west, north), at(west, south)]; // prettier-ignore
const polygon = (...rings: Point[][]): Outline => ({ type: 'Polygon', coordinates: rings });
const pieces = (...boxes: Box[]): Outline => ({ type: 'MultiPolygon', coordinates: boxes.map((box) => [ring(box)]) });

const whole = polygon(ring([0, 0, 300, 200]));
/** Round the square from 100, 100 to 200, 200: the middle of its box is that square's corner. */
const angle = polygon([at(0, 0), at(200, 0), at(200, 100), at(100, 100), at(100, 200), at(0, 200), at(0, 0)]);
const bow = polygon([
  ...[at(0, 0), at(300, 0), at(300, 200), at(250, 200), at(250, 50), at(50, 50), at(50, 200), at(0, 200)],
  at(0, 0),
]);
const pond: Box = [100, 50, 200, 150];

test.each<[string, Outline, Outline[], number[]]>([
  ['the same, drawn by hand a few metres off', polygon(ring([6, -7, 309, 195])), [whole], [0]],
  ['one of three parcels in one field', polygon(ring([100, 0, 200, 200])), [whole], [0]],
  ['a parcel with three fields in it', whole, [0, 100, 200].map((x) => polygon(ring([x, 0, x + 98, 200]))), [0, 1, 2]],
  ['a neighbour that laps over the edge', polygon(ring([285, 0, 500, 200])), [whole], []],
  ['a neighbour that shares the edge', polygon(ring([300, 0, 500, 200])), [whole], []],
  ['the field in the corner of an L', polygon(ring([100, 100, 200, 200])), [angle], []],
  ['an L round a field', angle, [polygon(ring([100, 100, 200, 200]))], []],
  ['an L that is a field already', angle, [polygon(ring([300, 0, 400, 100])), angle], [1]],
  ['a U round a field', bow, [polygon(ring([52, 52, 248, 200]))], []],
  ['a wood in the hole of a field', polygon(ring(pond)), [polygon(ring([0, 0, 300, 200]), ring(pond))], []],
  ['a field round a wood', polygon(ring([0, 0, 300, 200]), ring(pond)), [polygon(ring(pond))], []],
  ['two pieces, the smaller of which is a field', pieces([0, 0, 300, 200], [400, 0, 450, 50]), [polygon(ring([400, 0, 450, 50]))], [0]], // prettier-ignore
  ['land that goes round nothing', polygon([at(0, 0), at(300, 0), at(0, 0)]), [whole], []],
])('%s', (_, outline, fields, found) => {
  const known = fields.map((field, i) => ({ i, geometry: JSON.stringify(field) }));
  const find = landFinder([...known, { i: -1, geometry: null }]);
  expect(find(outline).map(({ i }) => i)).toEqual(found);
});
