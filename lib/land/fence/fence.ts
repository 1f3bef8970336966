import { lengthM, type Point } from '@/lib/store/land/outlines';

declare global {
  /** The fence that the next job for a contractor is about; gone when the app closes. */
  var __tavrelFence: FencePlan | null | undefined;
}

export type FencePlan = {
  /** The field whose sides are fenced; none for a new line. */
  fieldIds: string[];
  lines: Point[][];
  /** The materials, in words. */
  what: string;
};

export const handOff = (plan: FencePlan) => void (globalThis.__tavrelFence = plan);

/** Whoever asks first has it. */
export function takeHandOff() {
  const plan = globalThis.__tavrelFence ?? null;
  globalThis.__tavrelFence = null;
  return plan;
}

/** A straight run of a fence, between two corners. */
export type FenceSide = {
  key: string;
  /** With both ends. */
  coords: Point[];
  m: number;
};

/** A turn of more than this is a corner. */
const CORNER = (25 * Math.PI) / 180;
/** Surveyed outlines cut a corner by two points: so few metres apart, one strainer holds both. */
const ONE_CORNER_M = 5;

/** The sides of an outline that is given by its corners, each once. */
export function sidesOf(ring: readonly Point[], prefix = 's'): FenceSide[] {
  const points = ring.filter((point, i) => !isSame(point, ring[(i + 1) % ring.length]!));
  const n = points.length;
  if (n < 3) return [];
  const found = points.flatMap((_, i) => (turns(points.at(i - 1)!, points[i]!, points[(i + 1) % n]!) ? i : []));
  // A near circle has no corners: it's cut in three.
  const thirds = [0, Math.floor(n / 3), Math.floor((2 * n) / 3)];
  const corners = [apart(points, found), found].find(({ length }) => length >= 3) ?? thirds;
  return runs([...points, ...points], [...corners, corners[0]! + n], prefix);
}

/** The corners of a ring without those that are one with the corner before them. */
function apart(points: readonly Point[], corners: readonly number[]) {
  const areOne = (one: number, other: number) => lengthM([points[one]!, points[other]!]) < ONE_CORNER_M;
  const kept: number[] = [];
  for (const corner of corners) if (!kept.length || !areOne(kept.at(-1)!, corner)) kept.push(corner);
  return kept.length > 1 && areOne(kept.at(-1)!, kept[0]!) ? kept.slice(0, -1) : kept;
}

/** The straight runs of a line. */
export function sidesOfLine(line: readonly Point[], prefix = 'l'): FenceSide[] {
  const points = line.filter((point, i) => !i || !isSame(point, line[i - 1]!));
  if (points.length < 2) return [];
  const last = points.length - 1;
  const corners = points.flatMap((point, i) =>
    i === 0 || i === last || turns(points[i - 1]!, point, points[i + 1]!) ? i : [],
  );
  return runs(points, corners, prefix);
}

const runs = (points: readonly Point[], corners: readonly number[], prefix: string) =>
  corners.slice(1).map((end, i): FenceSide => {
    const coords = points.slice(corners[i], end + 1);
    return { key: prefix + i, coords, m: lengthM(coords) };
  });

const isSame = (a: Point, b: Point) => a[0] === b[0] && a[1] === b[1];

function turns(before: Point, at: Point, after: Point) {
  const turn = Math.abs(bearing(before, at) - bearing(at, after));
  return Math.min(turn, 2 * Math.PI - turn) > CORNER;
}

/** The direction from one point to another on the flat ground around them. */
const bearing = ([fromLng, fromLat]: Point, [toLng, toLat]: Point) =>
  Math.atan2((toLat - fromLat) * 110_540, (toLng - fromLng) * 111_320 * Math.cos((fromLat * Math.PI) / 180));
