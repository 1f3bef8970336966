import { isIn, polygonOf, type Outline, type Point } from '@/lib/store/land/outlines';

/** Metres in a degree: along the equator, and northwards. */
const LNG_M = 111_320;
const LAT_M = 110_540;

const LEAST_CORNERS = 4;

/**
 * An outline with no more corners than a thumb can drag into place: the one that makes least of a difference goes, again
 * and again, until each left makes one of `leastM2` or only four are left.
 */
export function fewerCorners(corners: readonly Point[], leastM2 = 900): Point[] {
  const left = [...corners];
  const shrink = Math.cos(((left[0]?.[1] ?? 0) * Math.PI) / 180);
  const triangle = (i: number) => {
    const [before, at, after] = [left.at(i - 1)!, left[i]!, left[(i + 1) % left.length]!];
    const [x1, y1] = [(at[0] - before[0]) * LNG_M * shrink, (at[1] - before[1]) * LAT_M];
    const [x2, y2] = [(after[0] - before[0]) * LNG_M * shrink, (after[1] - before[1]) * LAT_M];
    return Math.abs(x1 * y2 - x2 * y1) / 2;
  };
  while (left.length > LEAST_CORNERS) {
    const sizes = left.map((_, i) => triangle(i));
    const least = Math.min(...sizes);
    if (least >= leastM2) break;
    left.splice(sizes.indexOf(least), 1);
  }
  return left;
}

/**
 * An outline whose outside, or its first part's, now has these corners. Its other parts stay, and so do its holes, but for
 * those that lie wholly outside now.
 */
export function redrawn(outline: Outline | null, corners: readonly Point[]): Outline {
  const drawn = polygonOf(corners);
  if (!outline) return drawn;
  const { holes, parts } = besides(outline);
  const first = [...drawn.coordinates, ...holes.filter((hole) => hole.some((point) => isIn(corners, point)))];
  return parts.length
    ? { type: 'MultiPolygon', coordinates: [first, ...parts] }
    : { type: 'Polygon', coordinates: first };
}

/** What an outline has besides the ring that is redrawn. */
function besides(outline: Outline) {
  const [[, ...holes] = [], ...parts] = outline.type === 'Polygon' ? [outline.coordinates] : outline.coordinates;
  return { holes, parts };
}

/** The same as an outline to look at while the ring is redrawn; null where there is nothing else. */
export function restOf(outline: Outline): Outline | null {
  const { holes, parts } = besides(outline);
  const coordinates = [...parts, ...holes.map((hole) => [hole])];
  return coordinates.length ? { type: 'MultiPolygon', coordinates } : null;
}
