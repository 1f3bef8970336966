import { isObject } from '@/lib/base/json';
import { join, piece, type Piece } from '@/lib/device/body';
import type { Copy } from '@/lib/link/sync/merge';
import { select } from '@/lib/store/db';
import type { Table } from '@/lib/store/schema';

/** Lets the screen draw and answer between two pieces of long work. */
export const breath = () => new Promise<void>((next) => setTimeout(next, 0));

/** Rows that are read, compared or written at a time: few enough that neither a save, Home nor a finger waits long. */
export const SLICE = 500;

/**
 * Reads a big table a slice at a time, between which others read and save. A row written anew meanwhile comes again, at the
 * end.
 */
export async function readBySlices<Row extends object>(table: Table, columns: string, take: (rows: Row[]) => void) {
  for (let from: number | undefined = 0; from !== undefined;) {
    const slice: (Row & { _at: number })[] = await select(
      undefined,
      `SELECT rowid AS _at, ${columns} FROM ${table} WHERE rowid > ? ORDER BY rowid LIMIT ${SLICE}`,
      from,
    );
    take(slice);
    from = slice.length < SLICE ? undefined : slice.at(-1)!._at;
  }
}

/** Characters that are read at a time, about as many rows. */
const TEXT = 250_000;

/** A request's body as JSON. One that holds many rows is written a slice at a time. */
export async function writeBody(body: object) {
  const { data } = body as { data?: unknown };
  const all = data instanceof Map ? { ...body, data: Object.fromEntries(data as Copy) } : body;
  if (!hasRows(all)) {
    const text = JSON.stringify(all);
    return { body: text, size: text.length };
  }
  const pieces: Piece[] = [];
  let text = '';
  for (const part of partsOf(all)) {
    text += part;
    if (text.length < TEXT) continue;
    pieces.push(piece(text));
    text = '';
    await breath();
  }
  return join([...pieces, piece(text)]);
}

/** Whether there is a table's copy in it, in which each row is JSON already, or another long list. */
const hasRows = (value: unknown): boolean =>
  value instanceof Map ||
  (Array.isArray(value) ? value.length > SLICE : isObject(value) && Object.values(value).some(hasRows));

/** The JSON in parts, none of more rows than a slice. */
function* partsOf(value: unknown): Generator<string> {
  if (value instanceof Map || Array.isArray(value)) {
    const rows = [...value.values()];
    yield '[';
    for (let i = 0; i < rows.length; i += SLICE) {
      const slice = rows.slice(i, i + SLICE);
      yield (i ? ',' : '') + (value instanceof Map ? slice.join() : JSON.stringify(slice).slice(1, -1));
    }
    yield ']';
  } else if (isObject(value) && !('toJSON' in value)) {
    let before = '{';
    for (const [name, member] of Object.entries(value)) {
      if (member === undefined) continue;
      yield `${before}${JSON.stringify(name)}:`;
      yield* partsOf(member);
      before = ',';
    }
    yield before === '{' ? '{}' : '}';
  } else yield JSON.stringify(value);
}

/** Reads an answer's JSON while it arrives, and tells of each part that did; gives undefined where it is none. */
export async function readBody<T>(body: ReadableStream<Uint8Array> | null, onPart: () => void) {
  const reader = body?.getReader();
  const decoder = new TextDecoder();
  const read = rowReader();
  while (reader) {
    const { done, value } = await reader.read();
    if (done) break;
    onPart();
    for (let i = 0; i < value.length; i += TEXT) {
      read.add(decoder.decode(value.subarray(i, i + TEXT), { stream: true }));
      while (read.slice()) await breath();
    }
  }
  return read.last(decoder.decode()) as T | null | undefined;
}

/**
 * Reads `{"data":{"animals":[{…},{…}],…}}` a slice at a time, cut between two rows. JSON in which no rows lie so deep is
 * read at the end, as one.
 */
function rowReader() {
  let whole: Json | undefined;
  let text = ''; // what isn't read yet, and what it lies in
  let opening = '';
  let enough = TEXT;

  return {
    add: (more: string) => void (text += more),
    /** Reads a slice, if there is enough for one. */
    slice() {
      if (text.length < enough) return false;
      const cut = betweenRows(text, enough);
      const part = cut && parsed(`${opening}${text.slice(0, cut)}]}}`);
      enough = part ? TEXT : 2 * enough;
      if (part) {
        if (whole) append(whole, part);
        else whole = part;
        const [[name, tables]] = Object.entries(part).slice(-1) as [[string, Json]];
        opening = `{${JSON.stringify(name)}:{${JSON.stringify(Object.keys(tables).at(-1))}:[`;
        text = text.slice(cut + 1);
      }
      return true;
    },
    last(more: string) {
      const part = parsed(opening + text + more);
      if (!whole || !part) return part;
      append(whole, part);
      return whole;
    },
  };
}

type Json = Record<string, unknown>;

function parsed(json: string): Json | undefined {
  try {
    return JSON.parse(json);
  } catch {
    return undefined;
  }
}

/** Where the last comma between two objects stands. Within a text the quote would be escaped, or followed by no name. */
function betweenRows(json: string, before: number) {
  let at = json.lastIndexOf('},{"', before);
  while (at >= 0 && !/\w/.test(json.charAt(at + 4))) at = json.lastIndexOf('},{"', at - 1);
  return at + 1;
}

/** Adds what a part holds; its first list goes on where the last one ended. */
function append(whole: Json, part: Json) {
  for (const [name, value] of Object.entries(part)) {
    if (name === '__proto__') continue; // what was added to that, every object of the app would have
    const had = whole[name];
    if (Array.isArray(had) && Array.isArray(value)) for (const item of value) had.push(item);
    else if (typeof had === 'object' && had) append(had as Json, value as Json);
    else whole[name] = value;
  }
}
