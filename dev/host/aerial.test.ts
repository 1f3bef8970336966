import { inflateSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { polygonOf, type Point } from '@/lib/store/land/outlines';
import { drawLand } from './aerial';
import type { Colour } from './png';

/** The colour at a part of the way from the picture's west to its east, and from its north to its south. */
function colourAt(picture: Buffer, east: number, south: number) {
  const contentOf = (name: string) => {
    const at = picture.indexOf(name, 0, 'latin1');
    return picture.subarray(at + 4, at + 4 + picture.readUInt32BE(at - 4));
  };
  const head = contentOf('IHDR');
  const [width, height] = [head.readUInt32BE(0), head.readUInt32BE(4)];
  const pixel = inflateSync(contentOf('IDAT'))[
    Math.floor(south * height) * (width + 1) + 1 + Math.floor(east * width)
  ]!;
  return [...contentOf('PLTE').subarray(3 * pixel, 3 * pixel + 3)];
}

const square = (west: number, south: number, size: number): Point[] => [
  [west, south],
  [west + size, south],
  [west + size, south + size],
  [west, south + size],
];

test('a patch of land is drawn where it lies, without its holes', () => {
  const [red, blue]: Colour[] = [
    [200, 0, 0],
    [0, 0, 200],
  ];
  const holed = [...polygonOf(square(-2.01, 52.005, 0.02)).coordinates, square(-1.999, 52.0075, 0.001)];
  const picture = drawLand(
    [-2, 52, -1.98, 52.01],
    [
      { outline: { type: 'Polygon', coordinates: holed }, colour: red! },
      { outline: polygonOf(square(-1.985, 52.001, 0.002)), colour: blue! },
    ],
  );
  expect([colourAt(picture, 0.2, 0.2), colourAt(picture, 0.8, 0.8)]).toEqual([red, blue]);
  const ground = colourAt(picture, 0.2, 0.8);
  expect([colourAt(picture, 0.075, 0.2), colourAt(picture, 0.8, 0.2)]).toEqual([ground, ground]);
});
