import { isNumber, readJson } from '@/lib/base/json';

/** Outlines on the map are GeoJSON in WGS84: each ring ends where it began, and the first of a polygon is its outside. */

export type Point = [longitude: number, latitude: number];
export type Polygon = { type: 'Polygon'; coordinates: Point[][] };
export type Outline = Polygon | { type: 'MultiPolygon'; coordinates: Point[][][] };

const isListOf = <Item>(value: unknown, isItem: (item: unknown) => item is Item): value is Item[] =>
  Array.isArray(value) && value.every(isItem);
const isWithin = (value: unknown, most: number) => isNumber(value) && Math.abs(value) <= most;
export const isPoint = (value: unknown): value is Point =>
  Array.isArray(value) && isWithin(value[0], 180) && isWithin(value[1], 90); // a map throws at all others
const isRing = (value: unknown): value is Point[] => isListOf(value, isPoint);
const isPolygon = (value: unknown): value is Point[][] => isListOf(value, isRing);

/** Whether a value from outside is an outline; one without a point has no place on the map. */
export const isOutline = (value: unknown): value is Outline => {
  const { type, coordinates } = (value ?? {}) as Partial<Outline>;
  const isWhole =
    type === 'MultiPolygon' ? isListOf(coordinates, isPolygon) : type === 'Polygon' && isPolygon(coordinates);
  return isWhole && coordinates!.flat(2).length > 0;
};

/** A row's outline; null where none was drawn or what is stored isn't one. */
export function parseGeometry({ geometry }: { geometry: string | null }): Outline | null {
  const value = readJson(geometry);
  return isOutline(value) ? value : null;
}

/** An outline's parts, each with its outside first and then its holes. */
export const polygonsOf = (outline: Outline) =>
  outline.type === 'Polygon' ? [outline.coordinates] : outline.coordinates;

/** Whether a ring goes round a point: a line from there to the east crosses it an odd number of times. */
export const isIn = (ring: readonly Point[], [lng, lat]: Point) =>
  ring.reduce((inside, [toLng, toLat], i) => {
    const [fromLng, fromLat] = ring.at(i - 1)!;
    const crosses =
      fromLat > lat !== toLat > lat && lng < fromLng + ((lat - fromLat) / (toLat - fromLat)) * (toLng - fromLng);
    return crosses ? !inside : inside;
  }, false);

/** Whether a point lies on an outline's land, and in none of its holes. */
export const holds = (outline: Outline, point: Point) =>
  polygonsOf(outline)
    .flat()
    .reduce((inside, ring) => inside !== isIn(ring, point), false);

/** The outside of an outline, or of its first part, as stored: it ends where it began. */
export const outerRing = (outline: Outline): readonly Point[] => polygonsOf(outline)[0]?.[0] ?? [];

/** The same as its corners, each once. */
export function cornersOf(outline: Outline): Point[] {
  const ring = outerRing(outline).map(([lng, lat]): Point => [lng, lat]);
  const [first, last] = [ring[0], ring.at(-1)];
  return ring.length > 1 && first![0] === last![0] && first![1] === last![1] ? ring.slice(0, -1) : ring;
}

function closed(ring: readonly Point[]): Point[] {
  const first = ring[0];
  const last = ring.at(-1);
  return first && last && (first[0] !== last[0] || first[1] !== last[1]) ? [...ring, first] : [...ring];
}

/** The outline that goes round the given points. */
export const polygonOf = (points: readonly Point[]): Polygon => ({ type: 'Polygon', coordinates: [closed(points)] });

const EARTH_M = 12_742_017.6; // across
const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** The metres from one point to another. */
function distance([fromLng, fromLat]: Point, [toLng, toLat]: Point) {
  const across = Math.sin(radians(toLng - fromLng) / 2) ** 2;
  const up = Math.sin(radians(toLat - fromLat) / 2) ** 2;
  const h = up + Math.cos(radians(fromLat)) * Math.cos(radians(toLat)) * across;
  return EARTH_M * Math.asin(Math.min(1, Math.sqrt(h)));
}

/** The length of a line in metres. */
export const lengthM = (points: readonly Point[]) =>
  points.reduce((sum, point, i) => sum + (i ? distance(points[i - 1]!, point) : 0), 0);

/** The earth as GPS and land registers have it: half its width at the equator, and how far it is from a ball. */
const EQUATOR_M = 6_378_137;
const FLAT = 0.00669438;

/** The square metres within a ring. On a ball they would be half a per cent too few in Scotland. */
function ringArea(ring: readonly Point[]) {
  const corners = closed(ring).slice(1);
  if (!corners.length) return 0;
  const sum = corners.reduce((total, [, lat], i) => {
    const [before] = corners.at(i - 1)!;
    const [after] = corners[(i + 1) % corners.length]!;
    return total + radians(after - before) * Math.sin(radians(lat));
  }, 0);
  const middle = corners.reduce((total, [, lat]) => total + lat, 0) / corners.length;
  const curve = 1 - FLAT * Math.sin(radians(middle)) ** 2;
  return (Math.abs(sum) / 2) * (1 - FLAT) * (EQUATOR_M / curve) ** 2;
}

const areaOf = ([outside = [], ...holes]: readonly (readonly Point[])[]) =>
  holes.reduce((left, hole) => left - ringArea(hole), ringArea(outside));

/** The area without its holes, and the length of the outside. */
export const measure = (outline: Outline) => ({
  areaHa: polygonsOf(outline).reduce((sum, polygon) => sum + areaOf(polygon), 0) / 10_000,
  perimeterM: polygonsOf(outline).reduce((sum, [outside = []]) => sum + lengthM(closed(outside)), 0),
});

/** The box around outlines: its south-west and its north-east corner. */
export function bboxOf(outlines: readonly Outline[]): [Point, Point] | null {
  const points = outlines.flatMap(polygonsOf).flat(2);
  const [first] = points;
  if (!first) return null;
  let [west, south] = first;
  let [east, north] = first;
  for (const [lng, lat] of points) {
    west = Math.min(west, lng);
    east = Math.max(east, lng);
    south = Math.min(south, lat);
    north = Math.max(north, lat);
  }
  return [
    [west, south],
    [east, north],
  ];
}

/** The middle of an outline's box. */
export function centreOf(outline: Outline): Point {
  const box = bboxOf([outline]);
  if (!box) throw new Error('An outline without a point has no middle.');
  const [[west, south], [east, north]] = box;
  return [(west + east) / 2, (south + north) / 2];
}
