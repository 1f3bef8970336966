import { isBuilding, type FieldRecord } from '@/lib/store/land/fields';
import { bboxOf, cornersOf, outerRing, parseGeometry, type Point } from '@/lib/store/land/outlines';

/** Fields as the service host is asked about them. */

export type FieldRing = { id: string; ring: readonly Point[] };
export type Box = [west: number, south: number, east: number, north: number];

type Drawn = Pick<FieldRecord, 'geometry'>;

/** Each field's outside. Buildings, and fields that go round nothing, have none. */
export const ringsOf = (fields: readonly (Drawn & Pick<FieldRecord, 'id' | 'kind'>)[]) =>
  fields.flatMap((field): FieldRing[] => {
    const outline = isBuilding(field) ? null : parseGeometry(field);
    return outline && cornersOf(outline).length >= 3 ? [{ id: field.id, ring: outerRing(outline) }] : [];
  });

/** The box around all that is drawn of them; null while nothing is. */
export function boxAround(drawn: readonly Drawn[]): Box | null {
  const box = bboxOf(drawn.flatMap((row) => parseGeometry(row) ?? []));
  return box && [...box[0], ...box[1]];
}

/** Whether two places or boxes differ by less than so many degrees in each of their numbers. */
export const areNear = (one: readonly number[], other: readonly number[], degrees: number) =>
  one.every((value, i) => Math.round(1e6 * Math.abs(value - other[i]!)) < Math.round(1e6 * degrees));
