import { isObject } from '@/lib/base/json';
import type { FieldRing } from './fieldRings';
import { isTime, numbersOf } from './lookUp';

/** What was looked up of fields, by their ids, with a mark of the outline that each had then. */
export type ByField<Entry> = {
  fetchedAt: string;
  fields: { [id: string]: Entry };
  outlines: { [id: string]: number | undefined };
};

/** Reads it as it was kept or has just come. An entry that `read` gives null for is left out, and so asked for again. */
export function readByField<Entry>(
  value: { [K in keyof ByField<Entry>]?: unknown } | null,
  read: (entry: unknown) => Entry | null,
): ByField<Entry> | null {
  const { fetchedAt, fields, outlines } = value ?? {};
  if (!isTime(fetchedAt) || !isObject(fields) || Array.isArray(fields)) return null;
  const entries = Object.entries(fields).flatMap(([id, entry]): [string, Entry][] => {
    const good = read(entry);
    return good === null ? [] : [[id, good]];
  });
  const ids = entries.map(([id]) => id);
  return {
    fetchedAt,
    fields: Object.fromEntries(entries),
    outlines: numbersOf(isObject(outlines) ? outlines : {}, ids),
  };
}

/** Whether a field was looked up, and for the outline that it has now. */
export const isKnown = (kept: ByField<unknown>, { id, ring }: FieldRing) => kept.outlines[id] === markOf(ring);

export const marksOf = (rings: readonly FieldRing[]) =>
  Object.fromEntries(rings.map(({ id, ring }) => [id, markOf(ring)]));

/** A number that changes with the outline. */
const markOf = (ring: FieldRing['ring']) =>
  ring.flat().reduce((sum, degrees) => (31 * sum + Math.round(1e7 * degrees)) % 1_000_000_007, 0);
