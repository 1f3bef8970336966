import { Refused } from '@/lib/link/failures';
import type { Point } from '@/lib/store/land/outlines';

/** A shape as a boundary file has it: its polygons, the outside of each first, and all else that the file says of it. */
export type Shape = { polygons: Point[][][]; told: Record<string, unknown> };

export const unreadable = (why: string) => new Refused(400, { error: why });

/** Whether a ring goes round a point. */
export const isIn = (ring: readonly [number, number][], [x, y]: [number, number]) =>
  ring.reduce((inside, [x1, y1], i) => {
    const [x2, y2] = ring.at(i - 1)!;
    return y1 > y !== y2 > y && x < x1 + ((x2 - x1) * (y - y1)) / (y2 - y1) ? !inside : inside;
  }, false);
