import { tagKey } from '@/lib/base/compareTags';
import { tagsFromWand } from './wand';

/**
 * A box for one tag, typed or read. A tag reader is a keyboard too, but a fast one: a whole number that comes in one go
 * is a read, and takes the place of what stood in the box.
 */
export type TagBox = {
  text: string;
  /** What stood in the box when the keys that still come in began. */
  before: string;
  /** When the last key came, in milliseconds. */
  at: number;
};

export const tagBox = (text: string): TagBox => ({ text, before: text, at: -Infinity });

/** A pause this long ends a read. */
const PAUSE_MS = 350;

/** The keys that come in now, in one go, and what stood in the box before them. */
export function keysIn(box: TagBox, text: string, at: number) {
  const before = at - box.at > PAUSE_MS ? box.text : box.before;
  return { before, keys: text.startsWith(before) ? text.slice(before.length) : text };
}

/** The box after a key, given the whole text that it holds now. What was typed by hand stays as it was typed. */
export function keyIn(box: TagBox, text: string, at: number): TagBox {
  const { before, keys } = keysIn(box, text, at);
  const read = tagsFromWand(keys).at(-1);
  if (!read) return { text, before, at };
  const kept = tagKey(text) === read ? text : read;
  return { text: kept, before: kept, at };
}

/** The tag in a barcode's text; a text without one as it is. */
export const tagInCode = (text: string) => tagsFromWand(text).at(-1) ?? text;
