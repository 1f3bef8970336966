import { expect, test } from 'vitest';
import type { Point } from '@/lib/store/land/outlines';
import { handOff, sidesOf, sidesOfLine, takeHandOff, type FenceSide } from './fence';
import { billOf, billText, fenceOf } from './fenceBill';

/** A point so many metres east and north of a gatepost near Ledbury. */
const at = (east: number, north: number): Point => [-2.4 + east / 68_460, 52 + north / 111_195];

/** The points of each side, as numbered in what was given, with its length. */
const drawn = (points: readonly Point[], sides: readonly FenceSide[]) =>
  sides.map(
    ({ key, coords, m }) => `${key}: ${coords.map((point) => points.indexOf(point)).join('-')}, ${Math.round(m)} m`,
  );

const turned = (degrees: number, m: number) =>
  at(100 + m * Math.cos((degrees * Math.PI) / 180), m * Math.sin((degrees * Math.PI) / 180));
const circle = Array.from({ length: 20 }, (_, i) =>
  at(50 * Math.cos((i * Math.PI) / 10), 50 * Math.sin((i * Math.PI) / 10)),
);

test.each<[string, Point[], string[]]>([
  [
    'a square that begins in the middle of a side',
    [at(50, 0), at(100, 0), at(100, 100), at(0, 100), at(0, 0)],
    ['s0: 1-2, 100 m', 's1: 2-3, 100 m', 's2: 3-4, 100 m', 's3: 4-0-1, 100 m'],
  ],
  [
    'a corner that was tapped twice',
    [at(0, 0), at(100, 0), at(100, 0), at(100, 100)],
    ['s0: 0-2, 100 m', 's1: 2-3, 100 m', 's2: 3-0, 141 m'],
  ],
  [
    'a near circle',
    circle,
    ['s0: 0-1-2-3-4-5-6, 94 m', 's1: 6-7-8-9-10-11-12-13, 110 m', 's2: 13-14-15-16-17-18-19-0, 110 m'],
  ],
  [
    'a square whose corners are cut',
    [at(3, 0), at(97, 0), at(100, 3), at(100, 97), at(97, 100), at(3, 100), at(0, 97), at(0, 3)],
    ['s0: 0-1, 94 m', 's1: 1-2-3, 98 m', 's2: 3-4-5, 98 m', 's3: 5-6-7-0, 102 m'],
  ],
  [
    'a strip as wide as a tractor',
    [at(0, 0), at(100, 0), at(100, 4), at(0, 4)],
    ['s0: 0-1, 100 m', 's1: 1-2, 4 m', 's2: 2-3, 100 m', 's3: 3-0, 4 m'],
  ],
  ['two points', [at(0, 0), at(100, 0)], []],
])('the sides of %s', (_, points, sides) => expect(drawn(points, sidesOf(points))).toEqual(sides));

test.each<[string, Point[], string[]]>([
  ['a bend of 24°', [at(0, 0), at(100, 0), turned(24, 50)], ['l0: 0-1-2, 150 m']],
  ['a bend of 26°', [at(0, 0), at(100, 0), turned(-26, 50)], ['l0: 0-1, 100 m', 'l1: 1-2, 50 m']],
  ['a line that runs west past a bend', [at(99, 0), at(50, 1), at(0, 0)], ['l0: 0-1-2, 99 m']],
  ['one point', [at(0, 0)], []],
])('the runs of %s', (_, points, runs) => expect(drawn(points, sidesOfLine(points))).toEqual(runs));

const run = (m: number, from: Point, to: Point): FenceSide => ({ key: '', coords: [from, to], m });
const [a, b, c, d] = [at(0, 0), at(100, 0), at(100, 100), at(0, 100)];
const square = [run(100, a, b), run(100, b, c), run(100, c, d), run(100, d, a)];

test.each<[string, string, FenceSide[], number, string]>([
  [
    'a square with a gate',
    'net1',
    square,
    1,
    'Stakes 131, Strainers 4, Struts 10, Gate posts (hanging + shutting) 2, 12 ft gates 1, Rolls of stock netting (100 m) 5, Coils of barbed wire (200 m) 3, Staples and tying wire 0',
  ],
  [
    'a square with a gate',
    'elec2',
    square,
    1,
    'Stakes 39, Corner and end posts (wooden) 6, Reels of wire or polytape (500 m) 2, Insulators 90, Gate handles 2, Energiser 1',
  ],
  [
    'a square with a gate',
    'rail',
    square,
    1,
    'Stakes 219, Strainers 4, Struts 10, Gate posts (hanging + shutting) 2, 12 ft gates 1, Rails (3.6 m) 333, Staples and tying wire 0',
  ],
  [
    '320 m in a line',
    'net1',
    [run(320, a, b)],
    0,
    'Stakes 104, Strainers 4, Struts 6, Rolls of stock netting (100 m) 4, Coils of barbed wire (200 m) 2, Staples and tying wire 0',
  ],
  [
    '320 m in a line',
    'elec2',
    [run(320, a, b)],
    0,
    'Stakes 33, Corner and end posts (wooden) 4, Reels of wire or polytape (500 m) 2, Insulators 74, Energiser 1',
  ],
  [
    'a corner, with one side shorter than the stakes are apart',
    'barb3',
    [run(30, a, b), run(2, b, c)],
    0,
    'Stakes 9, Strainers 3, Struts 4, Coils of barbed wire (200 m) 1, Staples and tying wire 0',
  ],
  [
    'hardly more than gates',
    'net2',
    [run(10, a, b)],
    4,
    'Strainers 2, Struts 10, Gate posts (hanging + shutting) 8, 12 ft gates 4, Rolls of stock netting (100 m) 1, Coils of barbed wire (200 m) 1, Staples and tying wire 0',
  ],
])('%s takes, as %s', (_, key, sides, gateways, materials) => {
  const { lines } = billOf(sides, fenceOf(key), gateways);
  expect(lines.map(({ what, qty }) => `${what} ${qty}`).join(', ')).toBe(materials);
});

test('the list for the merchant', () => {
  const fence = fenceOf('unheard of');
  const bill = billOf(square, fence, 1, 3.5);
  expect(bill).toMatchObject({ metres: 400, runM: 396.34 });
  expect(billText(bill, fence, 1, 3.5)).toBe(`Stock netting + 1 barb · 400 m (437 yd) · 1 gateway · stakes every 3.5 m
- 111 × Stakes (1.7 m × 75–100 mm)
- 4 × Strainers (2.4 m × 150 mm)
- 10 × Struts (2.1 m × 100 mm)
- 2 × Gate posts (hanging + shutting) (2.4 m × 200 mm)
- 1 × 12 ft gates
- 5 × Rolls of stock netting (100 m) (C8/80/15 for cattle and sheep)
- 3 × Coils of barbed wire (200 m)
- Staples and tying wire (to suit)
Quantities are about — 5% added to rolls and coils for joins.`);
  const electric = fenceOf('elec3');
  expect(billText(billOf(square, electric, 0), electric, 0)).toMatch(
    /^Electric, 3 strand · 400 m \(437 yd\) · stakes every 8 m\n/,
  );
});

test('a plan is handed on once, the last one', () => {
  const plan = { fieldIds: ['top'], lines: [[a, b]], what: 'A fence' };
  handOff({ ...plan, what: 'Another' });
  handOff(plan);
  expect([takeHandOff(), takeHandOff()]).toEqual([plan, null]);
});
