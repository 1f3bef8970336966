import { bboxOf, holds, parseGeometry, polygonsOf, type Outline, type Point } from './outlines';

/** Whether two outlines are of the same land, though one was drawn by hand and the other surveyed. */

type Land = { outline: Outline; box: [Point, Point]; at: Point };

/** How many lines from west to east are laid through a piece of land to find a point inside it. */
const LINES = 5;

/** An outline with a point well inside it; null where it goes round nothing. */
function landOf(outline: Outline): Land | null {
  const box = bboxOf([outline]);
  const places = polygonsOf(outline).flatMap((rings) =>
    placesIn(rings).map((at) => ({ at, away: Math.min(...rings.map((ring) => awayFrom(ring, at))) })),
  );
  const [first, ...others] = places;
  if (!box || !first) return null;
  return { outline, box, at: others.reduce((best, place) => (place.away > best.away ? place : best), first).at };
}

/** The middles of all that such lines have inside a polygon. That of its box may lie in a neighbour's field, or in a pond. */
function placesIn(rings: readonly (readonly Point[])[]): Point[] {
  const lats = rings.flat().map(([, lat]) => lat);
  const [south, north] = [Math.min(...lats), Math.max(...lats)];
  return Array.from({ length: LINES }, (_, i) => south + ((i + 0.5) / LINES) * (north - south)).flatMap((lat) => {
    const crossed = rings.flatMap((ring) => crossings(ring, lat)).sort((a, b) => a - b);
    return crossed.flatMap((lng, i): Point[] => (i % 2 ? [[(crossed[i - 1]! + lng) / 2, lat]] : []));
  });
}

const crossings = (ring: readonly Point[], lat: number) =>
  ring.flatMap(([toLng, toLat], i) => {
    const [fromLng, fromLat] = ring.at(i - 1)!;
    return fromLat > lat === toLat > lat ? [] : fromLng + ((lat - fromLat) / (toLat - fromLat)) * (toLng - fromLng);
  });

/** How far a point is from a ring, in degrees of latitude. */
function awayFrom(ring: readonly Point[], [lng, lat]: Point) {
  const shrink = Math.cos((lat * Math.PI) / 180);
  return ring.reduce((least, [toLng, toLat], i) => {
    const [fromLng, fromLat] = ring.at(i - 1)!;
    const [x, y] = [(fromLng - lng) * shrink, fromLat - lat];
    const [dx, dy] = [(toLng - fromLng) * shrink, toLat - fromLat];
    const along = Math.min(1, Math.max(0, -(x * dx + y * dy) / (dx * dx + dy * dy || 1)));
    return Math.min(least, Math.hypot(x + along * dx, y + along * dy));
  }, Infinity);
}

/** Whether a point lies on the land. Most do not lie in its box either, which is quick to tell. */
const covers = ({ outline, box: [[west, south], [east, north]] }: Land, [lng, lat]: Point) =>
  lng >= west && lng <= east && lat >= south && lat <= north && holds(outline, [lng, lat]);

/**
 * Finds which of the farm's fields an outline is of: one that a point inside it lies in, or that has such a point in it. So
 * a field may take in three parcels, or a parcel three fields; neighbours whose edges overlap are none.
 */
export function landFinder<Field extends { geometry: string | null }>(fields: readonly Field[]) {
  const known = fields.flatMap((field) => {
    const outline = parseGeometry(field);
    const land = outline && landOf(outline);
    return land ? { field, land } : [];
  });
  return (outline: Outline): Field[] => {
    const asked = landOf(outline);
    return asked
      ? known.filter(({ land }) => covers(land, asked.at) || covers(asked, land.at)).map(({ field }) => field)
      : [];
  };
}
