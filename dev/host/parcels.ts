import type { Box } from '@/lib/land/lookUps/fieldRings';
import type { Parcel } from '@/lib/land/lookUps/parcels';
import { isIn, measure, polygonOf, type Point } from '@/lib/store/land/outlines';
import { fromGrid, parcelRef, toGrid, type Metres } from './nationalGrid';
import { hash } from './play';

/**
 * Plays the land register: fields with shared hedges from coast to coast, and over the sea too, the same each time.
 * Posts stand some 205 metres apart. Four of them go round a field, and four such squares make a block, in which squares
 * may be one field together.
 */

const STEP = 205;
const YARD = 38;

type Square = [x: number, y: number];
type Land = { ring: Metres[]; cover: string; isKnown: boolean };

/** Post number x to the east and y to the north. */
const post = (x: number, y: number): Metres => [
  (x + (hash('post', x, y, 'east') - 0.5) * 0.25) * STEP,
  (y + (hash('post', x, y, 'north') - 0.5) * 0.25) * STEP,
];

const between = ([x, y]: Metres, [toX, toY]: Metres, part: number): Metres => [
  x + (toX - x) * part,
  y + (toY - y) * part,
];

/** The hedge from a post to the next, without its end: nearly straight, and the same from both of its sides. */
function hedge([x, y]: Square, [toX, toY]: Square): Metres[] {
  const [start, end] = [post(x, y), post(toX, toY)];
  const [middleX, middleY] = between(start, end, 0.6 - 0.2 * Number(x + y < toX + toY));
  const bend = (hash('hedge', x + toX, y + toY) - 0.5) * 12;
  return [start, x === toX ? [middleX + bend, middleY] : [middleX, middleY + bend]];
}

/** The ring around posts, each next to the one before. */
const ringOf = (posts: readonly Square[]) => posts.flatMap((at, i) => hedge(at, posts[(i + 1) % posts.length]!));

const COVERS = ['Permanent grassland', 'Permanent grassland', 'Arable land', 'Temporary grassland', 'Arable land'];

/** What grows in a square; of woods and water nobody has told the register where they end. */
function land(x: number, y: number, ring: Metres[]): Land {
  const draw = hash('cover', x, y);
  if (draw < 0.04) return { ring, cover: 'Water', isKnown: false };
  if (draw < 0.1) return { ring, cover: 'Woodland', isKnown: false };
  return { ring, cover: COVERS[Math.floor(draw * 1000) % COVERS.length]!, isKnown: true };
}

/** Fields of one, two or four squares, and here and there a yard in a corner. */
function block(blockX: number, blockY: number): Land[] {
  const [x, y] = [blockX * 2, blockY * 2];
  const kind = hash('block', blockX, blockY);
  const box = (left: number, low: number, wide: number, high: number) => {
    const ring: Square[] = [];
    for (let i = 0; i < wide; i++) ring.push([left + i, low]);
    for (let i = 0; i < high; i++) ring.push([left + wide, low + i]);
    for (let i = 0; i < wide; i++) ring.push([left + wide - i, low + high]);
    for (let i = 0; i < high; i++) ring.push([left, low + high - i]);
    return land(left, low, ringOf(ring));
  };
  if (kind < 0.15) return [box(x, y, 2, 2)];
  if (kind < 0.3) return [box(x, y, 2, 1), box(x, y + 1, 2, 1)];
  if (kind < 0.45) return [box(x, y, 1, 2), box(x + 1, y, 1, 1), box(x + 1, y + 1, 1, 1)];
  const squares = [box(x, y, 1, 1), box(x + 1, y, 1, 1), box(x, y + 1, 1, 1), box(x + 1, y + 1, 1, 1)];
  return kind < 0.75 ? squares : [...squares.slice(1), ...withYard(squares[0]!)];
}

/** A yard where the first two hedges of a field begin, and what is left of the field. */
function withYard({ ring, ...field }: Land): Land[] {
  const [corner, next, last] = [ring[0]!, ring[1]!, ring.at(-1)!];
  const along = (to: Metres) => between(corner, to, YARD / Math.hypot(to[0] - corner[0], to[1] - corner[1]));
  const [right, up] = [along(next), along(last)];
  const inner: Metres = [right[0] + up[0] - corner[0], right[1] + up[1] - corner[1]];
  return [
    { ring: [corner, right, inner, up], cover: 'Hard standing', isKnown: true },
    { ...field, ring: [right, ...ring.slice(1), up, inner] },
  ];
}

const outlineOf = ({ ring }: Land) =>
  polygonOf(ring.map((at) => fromGrid(at).map((degrees) => Number(degrees.toFixed(7))) as Point));

/** The outline of the field around a point; none in a wood, in water or far from Britain. */
export function fieldAround(point: Point) {
  const at = toGrid(point);
  const [x, y] = at.map((m) => Math.floor(m / STEP / 2)) as Metres;
  if (!(x >= 0 && y >= 0 && x < 1800 && y < 3200)) return undefined;
  for (const dx of [0, -1, 1])
    for (const dy of [0, -1, 1]) {
      const found = block(x + dx, y + dy).find(({ ring }) => isIn(ring, at));
      if (found) return found.isKnown ? outlineOf(found) : undefined;
    }
}

/** All that lies in a box and around its edge, woods and water too. */
export function landIn([west, south, east, north]: Box) {
  const corners = [west, east].flatMap((lng) => [south, north].map((lat) => toGrid([lng, lat])));
  const blocks = (axis: 0 | 1) => {
    const at = corners.map((corner) => Math.floor(corner[axis] / STEP / 2));
    const first = Math.min(...at) - 1;
    return Array.from({ length: Math.max(...at) + 2 - first }, (_, i) => first + i);
  };
  const fields = blocks(0).flatMap((x) => blocks(1).flatMap((y) => block(x, y)));
  return fields.map((field) => ({ cover: field.cover, outline: outlineOf(field) }));
}

/**
 * The parcels of a farm, somewhere between Swindon and Bradford. Its number's first digit says how large it is: one that
 * begins with 0 has no land, one with 1 some 25 parcels, and one with 9 some 350.
 */
export function farmOf(sbi: string): Parcel[] {
  const size = Number(sbi[0]) && Number(sbi[0]) + 2;
  const left = Math.floor((380_000 + hash('east', sbi) * 100_000) / STEP / 2);
  const low = Math.floor((160_000 + hash('north', sbi) * 230_000) / STEP / 2);
  const blocks = Array.from({ length: size * size }, (_, i) =>
    block(left + (i % size), low + Math.floor(i / size)),
  ).flat();
  return blocks.filter(({ cover }) => cover !== 'Water').map(parcelOf);
}

function parcelOf(field: Land): Parcel {
  const [x, y] = field.ring.reduce(([sumX, sumY], [atX, atY]) => [sumX + atX, sumY + atY], [0, 0]);
  const geometry = outlineOf(field);
  return {
    ref: parcelRef([x / field.ring.length, y / field.ring.length]),
    geometry,
    areaHa: Number(measure(geometry).areaHa.toFixed(4)),
    description: field.cover,
  };
}
