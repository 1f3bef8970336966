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

/** Whether a field was looked up, for the outline that it has now, and on the maps of that region where it depends on one. */
export const isKnown = (kept: ByField<unknown>, { id, ring }: FieldRing, region = '') =>
  kept.outlines[id] === markOf(ring, region);

export const marksOf = (rings: readonly FieldRing[], region = '') =>
  Object.fromEntries(rings.map(({ id, ring }) => [id, markOf(ring, region)]));

/** A number that changes with the outline and the region. */
function markOf(ring: FieldRing['ring'], region: string) {
  const letters = [...region].map((letter) => letter.charCodeAt(0));
  const places = ring.flat().map((degrees) => Math.round(1e7 * degrees));
  return [...letters, ...places].reduce((sum, part) => (31 * sum + part) % 1_000_000_007, 0);
}
