import { sameTag, tagKey } from '@/lib/base/compareTags';
import { pack } from '@/lib/base/regions';
import { animalLabel, type AnimalRecord } from '@/lib/store/herd/animals';
import { endingFirst } from './endingFirst';

/** How a wizard's animals are picked: what a search finds, what was read, and what is said of it. */

/** The animals whose name holds what was typed: an untagged calf is found by its mother's tag. */
export function holding(animals: readonly AnimalRecord[], typed: string) {
  const wanted = tagKey(typed);
  return wanted ? animals.filter((animal) => tagKey(animalLabel(animal)).includes(wanted)) : animals;
}

/** The same, with those first whose name ends in it. */
export function searched(animals: readonly AnimalRecord[], typed: string) {
  const wanted = tagKey(typed);
  return wanted ? endingFirst(holding(animals, typed), wanted) : animals;
}

export type TagsMatched = {
  found: AnimalRecord[];
  /** The tags that none of the animals carries. */
  missing: string[];
};

/** Looks for each tag that was read; where two animals carry it, the first of the list counts. */
export function matchTags(animals: readonly AnimalRecord[], tags: readonly string[]): TagsMatched {
  const found: AnimalRecord[] = [];
  const missing: string[] = [];
  for (const tag of tags) {
    const animal = animals.find((other) => sameTag(other.tag, tag));
    if (animal) found.push(animal);
    else missing.push(tag);
  }
  return { found, missing };
}

type Picking = {
  /** The animals are coming onto the farm. */
  arriving: boolean;
  /** What isn't on the farm is taken as new. */
  adding: boolean;
};

export const WAND_READY = 'Wand ready — read the tags';

const notHere = (missing: readonly string[], { adding }: Picking) =>
  `${missing.join(', ')} ${missing.length > 1 ? "aren't" : "isn't"} on your farm${adding ? ' — added as new' : ''}`;

/** What is said after a read of the wand. */
export function wandLine({ found, missing }: TagsMatched, picking: Picking) {
  if (!missing.length) return `✓ ${found.at(-1)?.tag} picked`;
  if (!picking.arriving) return notHere(missing, picking);
  return `${missing.length > 1 ? `${missing.length} added` : 'Added'} — ${missing.join(', ')}`;
}

/** What is said after the camera was held over barcodes. */
export function scansLine({ found, missing }: TagsMatched, unread: readonly string[], picking: Picking) {
  if (!found.length && !missing.length) return unread.length ? 'No tag numbers in those barcodes.' : '';
  return [
    found.length && `✓ ${found.length > 1 ? `${found.length} animals` : found[0]?.tag} picked`,
    missing.length && (picking.arriving ? `${missing.length} added` : notHere(missing, picking)),
  ]
    .filter(Boolean)
    .join(' · ');
}

/** Said of an animal on offer that only a list took off the farm. */
export const offByList = () => `taken off by ${pack().livestock.cattleRegister}'s list`;

export const oddLine = (text: string) =>
  `The wand sent “${text}” — not a tag number Tavrel knows. Screenshot this to support.`;

/** Said of a typed number that is no tag, or only a part of one. */
export const notWhole = (text: string) => `${text.trim() || 'This'} isn't a whole tag number.`;

/** Whether a line tells that all is well. */
export const isGood = (line: string) => line.startsWith('✓') || line === WAND_READY;
