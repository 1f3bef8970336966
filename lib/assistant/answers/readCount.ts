import type { AnimalSex, AnimalSpecies } from '@/lib/store/herd/animals';
import {
  ALL_STOCK,
  BREED_WORDS,
  CATTLE,
  GROUP_WORDS,
  KIND_WORDS,
  SEX_WORDS,
  SHEEP,
  SHEEP_SORT,
  STOCK,
  STOP_WORDS,
} from './stockWords';

/** What a question wants counted. */
export type Asked = {
  /** Nothing where it says no more than "animals" or "stock". */
  species?: AnimalSpecies;
  /** It asks for ewes, lambs or rams. */
  sheepSort: boolean;
  kind?: (typeof KIND_WORDS)[number];
  group?: (typeof GROUP_WORDS)[number];
  breed?: (typeof BREED_WORDS)[number];
  sexes: AnimalSex[];
  /** The least age. */
  age?: { months: number; words: string };
};

const OLDER = /\b(?:over|above|older than|more than)\s+(\d+)\s*(month|year)s?\b(?:\s+old\b)?/g;

/** No count of the stock as it stands: those in calf or with calves, "did we get", "left the farm". */
const OTHERWISE = /\bin[\s-]calf\b|\b(have|has|got|get) (got )?(a )?cal(f|ves)\b|\bdid\b|\bleft (the|my|our|today)\b/;

/** Reads a question in lower case; null unless every word of it is understood. */
export function readCount(question: string): Asked | null {
  const named = <Entry extends { words: RegExp }>(entries: readonly Entry[]) =>
    entries.filter(({ words }) => words.test(question));
  const [kind, otherKind] = named(KIND_WORDS);
  const [group, otherGroup] = named(GROUP_WORDS);
  const [breed, otherBreed] = named(BREED_WORDS);
  const [limit, otherLimit] = question.matchAll(OLDER);
  const sexes = named(SEX_WORDS).map(({ sex }) => sex);
  if (otherKind || otherGroup || otherBreed || otherLimit || (kind && sexes.length)) return null;
  if (kind?.kind === 'cow' && group?.group === 'Calf') return null; // the cows and their calves: nobody is both
  if (OTHERWISE.test(question)) return null;

  const isSheep = SHEEP.test(question);
  const isCattle = !!(kind || group || breed) || CATTLE.test(question);
  if (isSheep && isCattle) return null;
  if (!STOCK.test(question)) return null;

  // "And" joins the two sexes; anything else that is joined would be more than one count.
  const rest =
    question
      .replace(OLDER, ' ')
      .replace(ALL_STOCK, ' ')
      .match(/[\p{L}\p{N}'&+/]+/gu) ?? [];
  if (!rest.every((word) => STOP_WORDS.has(word) || (word === 'and' && sexes.length === 2))) return null;
  return {
    species: isSheep ? 'sheep' : isCattle ? 'cattle' : undefined,
    sheepSort: SHEEP_SORT.test(question),
    kind,
    group,
    breed,
    sexes,
    age: limit && readLimit(limit),
  };
}

function readLimit([, number, unit]: RegExpExecArray) {
  const months = Number(number) * (unit === 'year' ? 12 : 1);
  return { months, words: `over ${number} ${unit}s old` };
}
