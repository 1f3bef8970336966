import { bareTag, tagKey } from './compareTags';
import { pack } from './regions';

/** Ear-tag numbers by the rules of the farm's region. */

export const tidyTag = (text?: string | null) => pack().tags.tidy(text);
export const isTag = (text?: string | null) => tidyTag(text) !== null;
export const tagFromIso = (number: string) => pack().tags.fromIso(number);
export const tagFromDigits = (text: string) => pack().tags.fromDigits(text);
export const tagParts = (tag?: string | null) => pack().tags.parts(tag);
export const isSheepTag = (tag?: string | null) => pack().tags.isSheep(tag);
export const tagPlaceholder = () => pack().tags.placeholder;

const FOREIGN = /^((?!UK)[A-Z]{2}\d{8,}|(?!826)\d{15})$/;

/** Whether all of a tag's number is there. Other countries' tags have lengths of their own, so they count as whole. */
export const isWholeTag = (text?: string | null) => isTag(text) || FOREIGN.test(bareTag(text));

/** A typed tag as it is kept: as it stands, but for a whole one that couldn't be looked up so. */
export function typedTag(typed: string) {
  const text = typed.trim().toUpperCase();
  const whole = tidyTag(text) ?? tagFromIso(bareTag(text)) ?? tagFromDigits(text);
  return whole && whole !== tagKey(text) ? whole : text;
}

/** The tag in its printed groups; a text that is no tag as it is. */
export function spacedTag(tag: string) {
  const parts = tagParts(tag);
  return parts ? `${parts.small} ${parts.big}` : tag;
}
