import type { Box } from '@/lib/land/lookUps/fieldRings';
import { polygonsOf, type Outline, type Point } from '@/lib/store/land/outlines';
import { png, type Colour } from './png';

type Patch = { outline: Outline; colour: Colour };

const METRES = 111_320; // a degree of latitude
const FINEST = 2; // metres a pixel
const LONGEST = 1400; // pixels

const GROUND: Colour = [132, 138, 92];
const HEDGE: Colour = [46, 62, 38];

/** Draws the land in a box as a PNG, the later patches over the earlier ones, with hedges around them. */
export function drawLand([west, south, east, north]: Box, patches: readonly Patch[]) {
  const wide = (east - west) * METRES * Math.cos((((south + north) / 2) * Math.PI) / 180);
  const high = (north - south) * METRES;
  const pixel = Math.max(FINEST, wide / LONGEST, high / LONGEST);
  const [width, height] = [Math.ceil(wide / pixel) || 1, Math.ceil(high / pixel) || 1];
  const place = ([lng, lat]: Point): Point => [
    ((lng - west) / (east - west)) * width,
    ((north - lat) / (north - south)) * height,
  ];

  const patchAt = new Uint16Array(width * height);
  const paint = (polygon: readonly Point[][], patch: number) => {
    const rings = polygon.map((ring) => ring.map(place));
    for (const [y, from, to] of runsIn(rings, height)) {
      const [first, end] = [from, to].map((x) => y * width + Math.min(width, Math.max(0, x)));
      patchAt.fill(patch, first, end);
    }
  };
  patches.forEach(({ outline }, i) => polygonsOf(outline).forEach((polygon) => paint(polygon, i + 1)));

  const colours = [GROUND, HEDGE, ...new Set(patches.map(({ colour }) => colour))];
  const colourOf = [0, ...patches.map(({ colour }) => colours.indexOf(colour))];
  const isEdge = (i: number) => patchAt[i] !== patchAt[i - 1] || patchAt[i] !== patchAt[i - width];
  const pixels = Uint8Array.from(patchAt, (patch, i) => (i % width && i >= width && isEdge(i) ? 1 : colourOf[patch]!));
  return png(width, height, colours, pixels);
}

/** The runs of pixels inside a polygon, row by row: each goes from where its edge is crossed to where it is again. */
function* runsIn(rings: readonly Point[][], height: number): Generator<[y: number, from: number, to: number]> {
  const levels = rings.flat().map(([, y]) => y);
  const lowest = Math.min(height, Math.ceil(Math.max(...levels)));
  for (let y = Math.max(0, Math.floor(Math.min(...levels))); y < lowest; y++) {
    const crossings = rings.flatMap((ring) => crossingsOf(ring, y + 0.5)).sort((a, b) => a - b);
    for (let i = 0; i + 1 < crossings.length; i += 2)
      yield [y, Math.round(crossings[i]!), Math.round(crossings[i + 1]!)];
  }
}

const crossingsOf = (ring: readonly Point[], level: number) =>
  ring.flatMap(([x1, y1], i) => {
    const [x2, y2] = ring.at(i - 1)!;
    return y1 > level !== y2 > level ? [x1 + ((x2 - x1) * (level - y1)) / (y2 - y1)] : [];
  });
