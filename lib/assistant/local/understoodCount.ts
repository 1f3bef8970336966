import type { AnimalSex, AnimalSpecies } from '@/lib/store/herd/animals';
import { ALL_STOCK, BREED_WORDS, CATTLE, GROUP_WORDS, KIND_WORDS, SEX_WORDS, SHEEP, SHEEP_SORT } from './stockWords';
import { has, isUnderstood, whole, wordSet } from './words';

/** What a question wants counted. */
export type Asked = {
  /** Nothing where it says no more than "animals" or "stock". */
  species?: AnimalSpecies;
  kind?: (typeof KIND_WORDS)[number];
  group?: (typeof GROUP_WORDS)[number];
  breed?: (typeof BREED_WORDS)[number];
  sexes: AnimalSex[];
  /** The least age. */
  age?: { months: number; words: string };
};

const LIMIT = whole('(?:over|above|older than|more than)\\s+(\\d+)\\s*(month|year)s?(?:\\s+old)?', 'g');

/** What is no count of the stock as it stands, though each word of it is known. */
const OTHERWISE = [
  'in(?! (?:the|my|our|total|all)\\b)', // in calf, in lamb, in today
  // "How many cows have calves?", "How many lambs have the ewes got?", "Does a calf count?", "… in the bull yard?"
  `(?:do|does|have|has|got|is|at|in|on) (?:(?:a|an|the|my|our) )?(?:${ALL_STOCK.source})`,
  `are (?:${SHEEP_SORT.source})`, // "How many of my sheep are lambs?"
  '(?:have|has|just) left|left (?:the|my|our|today)',
  `(?:${ALL_STOCK.source}), .*(?:${ALL_STOCK.source})`, // "How many steers, stores?"
  'just got|(?:i|we) get',
  '(?:calves|lambs) today|ewes lamb', // those born today, and "How many ewes lamb today?"
  `finish(?:ed)?(?! (?:${ALL_STOCK.source}))`, // "How many cattle have we finished?"
  'stock bulls?', // those that breed
  'number of (?:an?|the|my|our)', // a tag's
].join('|');

/** Everyday words of such questions. "And" joins two sexes, or ewes and lambs; else it would join two counts. */
const COUNTING = wordSet('altogether count get left much number own today total you');
const JOINING = new Set([...COUNTING, 'and']);

/** Reads a question for a head count; null unless every word of it is understood. */
export function understoodCount(question: string): Asked | null {
  const named = <Entry extends { words: RegExp }>(entries: readonly Entry[]) =>
    entries.filter(({ words }) => words.test(question));
  const [kind, otherKind] = named(KIND_WORDS);
  const [group, otherGroup] = named(GROUP_WORDS);
  const [breed, otherBreed] = named(BREED_WORDS);
  const [limit, otherLimit] = question.matchAll(LIMIT);
  const sexes = named(SEX_WORDS).map(({ sex }) => sex);
  if (otherKind || otherGroup || otherBreed || otherLimit || (kind && sexes.length)) return null;
  // Bull calves are counted, but not a bull's calves.
  if (kind && group?.group === 'Calf' && !has(question, '(?:bull|steer|bullock|heifer) (?:calf|calves)')) return null;
  if (has(question, OTHERWISE)) return null;

  const isSheep = SHEEP.test(question) || SHEEP_SORT.test(question);
  const isCattle = !!(kind || group || breed) || CATTLE.test(question);
  if (isSheep && isCattle) return null;
  // "Males" and "breeding" alone may be of either.
  if (!ALL_STOCK.test(question.replace(whole('(?:fe)?males?|breeding', 'g'), ' '))) return null;

  const rest = question.replace(LIMIT, ' ');
  if (!isUnderstood(rest, new RegExp(ALL_STOCK, 'g'), isSheep || sexes.length === 2 ? JOINING : COUNTING)) return null;
  return {
    species: isSheep ? 'sheep' : isCattle ? 'cattle' : undefined,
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
