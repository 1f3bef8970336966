import { bareTag } from '@/lib/base/compareTags';
import { isWholeTag, tagFromDigits, tagFromIso, tidyTag } from '@/lib/base/tags';

/**
 * A tag reader is a keyboard: it types what it reads into the field that has the focus. Here such typing is turned
 * into tag numbers: "UK" and 12 digits, or the 15 digits of a foreign electronic tag.
 */

export function tagFromWand(text?: string | null) {
  const read = bareTag(text);
  return tidyTag(read) ?? tagFromIso(read) ?? (/^\d{15}$/.test(read) ? read : null);
}

const digitsIn = (text: string) => text.replace(/\D/g, '').length;

export const looksLikeAWandRead = (text: string) => digitsIn(text) >= 10;

const UK_TAG = /UK(?:[ -]?\d){12}(?!\d)/;
// "826 341234100017826 341234100018" is two reads with nothing between them, not the number in its middle.
const SPACED_NUMBERS = /(?<!\d)(?:\d{3} \d{12})+(?!\d)/;
const NUMBER = /(?<!\d)\d{15}(?!\d)/;
const ANY_TAG = new RegExp([UK_TAG, SPACED_NUMBERS, NUMBER].map(({ source }) => source).join('|'), 'g');

/** Every tag in a text, in order. */
export function tagsFromWand(text?: string | null): string[] {
  const found = (text ?? '').toUpperCase().match(ANY_TAG) ?? [];
  if (found.length)
    return [...new Set(tagsOf(found.flatMap((stretch) => stretch.match(/^UK.*|\d{3} ?\d{12}/g) ?? [])))];

  const read = bareTag(text);
  if ((read.match(/[A-Z]{2}/g) ?? []).length > 1) return tagsOf(read.split(/(?=[A-Z]{2})/));
  return /^(\d{15}){2,}$/.test(read) ? tagsOf(read.match(/\d{15}/g) ?? []) : [];
}

const tagsOf = (pieces: string[]) => pieces.map(tagFromWand).filter((tag) => tag !== null);

/** The tags in a text that was typed to its end: only then can one without its "UK" or from abroad be told from a part. */
export function tagsTyped(text: string) {
  const tags = tagsFromWand(text);
  const tag = tags.length
    ? null
    : (tagFromWand(text) ?? tagFromDigits(text) ?? (isWholeTag(text) ? bareTag(text) : null));
  return tag ? [tag] : tags;
}

type WandOptions = {
  /** Empties the field, and what the screen keeps of its text. */
  clear: () => void;
  /** Gets a read that holds no tag. */
  onOdd?: (text: string) => void;
  /** The pause that ends a read, in milliseconds. */
  idleMs?: number;
  /** What stands in the field at first. */
  typed?: string;
};

/** Gets the tags that were read, and what was typed by hand before them and is no part of one. */
type OnTags = (tags: string[], typed: string) => void;

/**
 * Watches one text field and says when a tag has been read into it. A read ends with Return or with a pause. The field
 * may take a while to empty, and the next read may begin before that, so text already reported is remembered. What was
 * typed by hand before a read is none of it.
 */
export function wandReader(onTags: OnTags, { clear, onOdd, idleMs = 350, typed = '' }: WandOptions) {
  let consumed = '';
  let latest = '';
  let pending = '';
  let changes = 0;
  let idle: ReturnType<typeof setTimeout> | undefined;
  let clearing: ReturnType<typeof setTimeout> | undefined;

  const take = (text: string) => {
    latest = text;
    if (!text.startsWith(consumed)) consumed = '';
    pending = text.slice(consumed.length);
  };

  const settle = (oddFrom: number, find: (text: string) => string[]) => {
    clearTimeout(idle);
    const read = pending;
    const before = read.startsWith(typed) ? typed : '';
    const after = before ? tagsFromWand(read.slice(before.length)) : [];
    const tags = after.length ? after : find(read);
    typed = read;
    if (!tags.length && digitsIn(read) < oddFrom) return; // typed by hand: it stays, as search text
    consumed = latest;
    pending = '';
    typed = '';
    clear();
    const settledAt = changes;
    clearing = setTimeout(() => changes === settledAt && clear(), 400); // a phone may drop the first while keys still come in
    const isPart = tags.some((tag) => tag.includes(bareTag(before)));
    if (tags.length) onTags(tags, after.length && !isPart ? before.trim() : '');
    else onOdd?.(read.trim());
  };

  return {
    /** Takes the field's whole text at each change; gives the part that is search text. */
    feed(text: string) {
      changes++;
      take(text);
      clearTimeout(idle);
      if (pending.trim()) idle = setTimeout(() => settle(15, tagsFromWand), idleMs);
      return pending;
    },
    /** Takes the field's whole text when Return is pressed. */
    submit(text: string) {
      take(text);
      settle(10, tagsTyped);
    },
    /** For a screen that goes away. */
    cancel() {
      clearTimeout(idle);
      clearTimeout(clearing);
    },
  };
}
