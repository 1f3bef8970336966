import { tagsFromWand } from './wand';

/** What a camera held over one barcode after another has read. */
type CodesRead = {
  /** The tags, in the order in which they were read. */
  tags: string[];
  /** The last few texts that held no tag. */
  unread: string[];
  /** Every code met so far: the camera reports one for as long as it is in view. */
  met: ReadonlySet<string>;
};

export const NO_CODES: CodesRead = { tags: [], unread: [], met: new Set() };
const UNREAD_KEPT = 5;

/** Adds a code to what was read; one met before changes nothing, and the same object comes back. */
export function addCode(read: CodesRead, code: string): CodesRead {
  const text = code.trim();
  if (!text || read.met.has(text)) return read;
  const met = new Set(read.met).add(text);
  const [tag] = tagsFromWand(text);
  if (!tag) return { ...read, met, unread: [...read.unread, text].slice(-UNREAD_KEPT) };
  return { ...read, met, tags: read.tags.includes(tag) ? read.tags : [...read.tags, tag] };
}
