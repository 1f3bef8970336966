import { join, piece } from '@/lib/device/body';
import type { Copy } from './merge';

/** Lets the screen draw and answer between two pieces of long work. */
export const breath = () => new Promise<void>((next) => setTimeout(next, 0));

/** Rows that are read, compared or written at a time: few enough that neither a save, Home nor a finger waits long. */
export const SLICE = 500;

/** Characters that are read at a time, about as many rows. */
const TEXT = 250_000;

/** A request's body as JSON. Where its `data` is a farm's rows, they are joined a slice at a time. */
export async function writeBody(all: object) {
  const { data, ...rest } = all as { data?: unknown };
  if (!(data instanceof Map)) {
    const body = JSON.stringify(all);
    return { body, size: body.length };
  }
  const pieces = [piece(`${JSON.stringify(rest).slice(0, -1)},"data":{`)];
  let comma = '';
  for (const [table, rows] of data as Copy) {
    const texts = [...rows.values()];
    pieces.push(piece(`${comma}"${table}":[${texts.slice(0, SLICE).join()}`));
    for (let i = SLICE; i < texts.length; i += SLICE) {
      await breath();
      pieces.push(piece(`,${texts.slice(i, i + SLICE).join()}`));
    }
    pieces.push(piece(']'));
    comma = ',';
  }
  return join([...pieces, piece('}}')]);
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
    const had = whole[name];
    if (Array.isArray(had) && Array.isArray(value)) for (const item of value) had.push(item);
    else if (typeof had === 'object' && had) append(had as Json, value as Json);
    else whole[name] = value;
  }
}
