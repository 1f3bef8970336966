import type { FieldRecord } from './fields';
import { bboxOf, holds, parseGeometry, type Point } from './outlines';

/** Points spread over an outline's box, in rows of so many. */
const ROW = 20;

/**
 * How much of one field lies in the other, from 0 to 1, by the one that is covered less. Two parts of a field that a lane
 * cuts in two share nothing, though their boxes may.
 */
export function sharedGround(one: Pick<FieldRecord, 'geometry'>, other: Pick<FieldRecord, 'geometry'>) {
  const [a, b] = [parseGeometry(one), parseGeometry(other)];
  const box = a && b && bboxOf([a, b]);
  if (!box) return 0;
  const [[west, south], [east, north]] = box;
  let [inA, inB, inBoth] = [0, 0, 0];
  for (let x = 0.5; x < ROW; x++)
    for (let y = 0.5; y < ROW; y++) {
      const point: Point = [west + ((east - west) * x) / ROW, south + ((north - south) * y) / ROW];
      const [isInA, isInB] = [holds(a, point), holds(b, point)];
      if (isInA) inA++;
      if (isInB) inB++;
      if (isInA && isInB) inBoth++;
    }
  return inBoth / Math.max(inA, inB, 1);
}
