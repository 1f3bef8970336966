import { collection } from '@/lib/land/map/mapFeatures';
import { polygonOf, type Point } from '@/lib/store/land/outlines';

type Spot = [x: number, y: number];

/** What a finger can take hold of: corner `i`, or the middle of the side from there to the next corner. */
export type DraftHandle = { x: number; y: number; i: number; mid: boolean };

const TOUCH = 44;
const CORNER_FIRST = 8;

/** The middles of an area's sides; the last side leads back to the first corner. */
export const middlesOf = (draft: readonly Point[]) =>
  draft.map(([lng, lat], i): Point => {
    const [nextLng, nextLat] = draft[(i + 1) % draft.length]!;
    return [(lng + nextLng) / 2, (lat + nextLat) / 2];
  });

export const handlesAt = (corners: readonly Spot[], middles: readonly Spot[]): DraftHandle[] => [
  ...middles.map(([x, y], i) => ({ x, y, i, mid: true })),
  ...corners.map(([x, y], i) => ({ x, y, i, mid: false })),
];

/** The handle for a finger: the nearest in reach, but a corner also where a middle lies a little nearer. */
export function handleAt(handles: readonly DraftHandle[], [x, y]: Spot) {
  const near = handles
    .map((handle) => ({ handle, away: Math.hypot(handle.x - x, handle.y - y) }))
    .filter(({ away }) => away < TOUCH)
    .map(({ handle, away }) => ({ handle, cost: away + (handle.mid ? CORNER_FIRST : 0) }));
  const least = Math.min(...near.map(({ cost }) => cost));
  return near.find(({ cost }) => cost === least)?.handle ?? null;
}

/** The shape as it stands so far: an area from its third corner on, else a line, with its corners and, to edit, its middles. */
export function draftFeatures(draft: readonly Point[], isArea: boolean, editable: boolean) {
  const closed = isArea && draft.length > 2;
  const geometry = closed ? polygonOf(draft) : { type: 'LineString', coordinates: draft };
  const dot = (kind: 'corner' | 'handle' | 'middle') => (at: Point) => ({
    type: 'Feature',
    geometry: { type: 'Point', coordinates: at },
    properties: { kind },
  });
  return collection([
    ...(draft.length > 1 ? [{ type: 'Feature', geometry, properties: {} }] : []),
    ...(closed && editable ? middlesOf(draft).map(dot('middle')) : []),
    ...draft.map(dot(editable ? 'handle' : 'corner')),
  ]);
}
