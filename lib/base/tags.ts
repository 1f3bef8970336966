import { pack } from './regions';

/** Ear-tag numbers by the rules of the farm's region. */

export const tidyTag = (text?: string | null) => pack().tags.tidy(text);
export const isTag = (text?: string | null) => tidyTag(text) !== null;
export const tagFromIso = (number: string) => pack().tags.fromIso(number);
export const tagParts = (tag?: string | null) => pack().tags.parts(tag);
export const isSheepTag = (tag?: string | null) => pack().tags.isSheep(tag);
export const tagPlaceholder = () => pack().tags.placeholder;

/** The tag in its printed groups; a text that is no tag as it is. */
export function spacedTag(tag: string) {
  const parts = tagParts(tag);
  return parts ? `${parts.small} ${parts.big}` : tag;
}
