import { Refused } from '@/lib/link/failures';
import type { Point } from '@/lib/store/land/outlines';

/** A shape as a boundary file has it: its polygons, the outside of each first, and all else that the file says of it. */
export type Shape = { polygons: Point[][][]; told: Record<string, unknown> };

export const unreadable = (why: string) => new Refused(400, { error: why });
