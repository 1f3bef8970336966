/*
 * Supplies the patterns with which readCount takes a question apart and tells whether it
 * understood every word. The tables say which kind, group, breed or sex is named; the joined
 * patterns after them settle sheep or cattle, and whether stock is meant at all. What ALL_STOCK
 * leaves of the question must be in STOP_WORDS, apart from an age limit and the "and" between two
 * sexes: of "how many angus steers" that is "how many".
 */
import type { AnimalSex, CattleKind } from '@/lib/store/herd/animals';
import type { CattleGroup } from '@/lib/store/herd/groups';

/** The words by which a question names stock, in lower case. */

/** One of these words or phrases, whole. */
const whole = (...words: string[]) => new RegExp(`\\b(?:${words.join('|')})\\b`);

/**
 * `words` must do without the `g` flag: `test` would then start where the last match ended, and
 * the same pattern serves one question after another.
 */
export type Named = { words: RegExp; label: string };

/**
 * readCount takes one kind at most, so "cows and heifers" gets no count, nor does a kind beside a
 * sex word. The word boundaries keep "bullocks" from matching as "bull".
 */
export const KIND_WORDS: readonly (Named & { kind: CattleKind })[] = [
  { kind: 'bull', words: whole('bulls?'), label: 'bulls' },
  { kind: 'steer', words: whole('steers?', 'bullocks?'), label: 'steers' },
  { kind: 'cow', words: whole('cows?'), label: 'cows' },
  { kind: 'heifer', words: whole('heifers?'), label: 'heifers' },
];

/**
 * Naming a group makes the question one about cattle. "Breeding" needs another stock word beside
 * it, as in "breeding cows", because STOCK leaves it out.
 */
export const GROUP_WORDS: readonly (Named & { group: CattleGroup })[] = [
  { group: 'Calf', words: whole('calf', 'calves'), label: 'calves' },
  { group: 'Youngstock', words: whole('youngstock'), label: 'youngstock' },
  { group: 'Store cattle', words: whole('stores?'), label: 'store cattle' },
  { group: 'Finishers', words: whole('finish\\w*', 'fats?'), label: 'finishers' },
  { group: 'Breeding', words: whole('breeding'), label: 'breeding stock' },
];

/** A breed is known by what its name in the records holds, in lower case. */
export type BreedWords = Named & { names: readonly string[]; note?: string };

const BLUES = 'British and Belgian Blue counted together — they both get called Blues.';

/**
 * Two words within one entry are still one breed: "aberdeen angus" matches once, whereas matches
 * in two entries make readCount give up.
 */
export const BREED_WORDS: readonly BreedWords[] = [
  { words: whole('angus', 'aberdeen'), names: ['aberdeen angus'], label: 'Aberdeen Angus' },
  { words: whole('charolais'), names: ['charolais'], label: 'Charolais' },
  { words: whole('blues?'), names: ['british blue', 'belgian blue'], label: 'Blues', note: BLUES },
  { words: whole('limousine?s?', 'limos?'), names: ['limousin'], label: 'Limousin' },
  { words: whole('hereford'), names: ['hereford'], label: 'Hereford' },
  { words: whole('simmental'), names: ['simmental'], label: 'Simmental' },
  { words: whole('friesian', 'holstein'), names: ['friesian', 'holstein'], label: 'Friesian/Holstein' },
  { words: whole('shorthorn'), names: ['shorthorn'], label: 'Shorthorn' },
  { words: whole('salers'), names: ['salers'], label: 'Salers' },
  { words: whole('blonde'), names: ['blonde'], label: "Blonde d'Aquitaine" },
  { words: whole('highland'), names: ['highland'], label: 'Highland' },
  { words: whole('jersey'), names: ['jersey'], label: 'Jersey' },
  { words: whole('dexter'), names: ['dexter'], label: 'Dexter' },
  { words: whole('welsh black'), names: ['welsh black'], label: 'Welsh Black' },
  { words: whole('south devon'), names: ['south devon'], label: 'South Devon' },
  { words: whole('longhorn'), names: ['longhorn'], label: 'Longhorn' },
];

/**
 * "Female" doesn't match the second entry, as there is no word boundary before its "male". Both
 * entries may match, and only then does readCount let an "and" through.
 */
export const SEX_WORDS: readonly { sex: AnimalSex; words: RegExp }[] = [
  { sex: 'female', words: whole('females?') },
  { sex: 'male', words: whole('males?') },
];

/**
 * Each source brings its own group and boundaries, so a bare `|` can join them. Flags are not
 * carried over.
 */
const either = (...choices: RegExp[]) => new RegExp(choices.map(({ source }) => source).join('|'));
const wordsOf = (named: readonly { words: RegExp }[]) => named.map(({ words }) => words);

/** Words for one sort of sheep. */
export const SHEEP_SORT = whole('ewes?', 'lambs?', 'tups?', 'rams?');
export const SHEEP = either(whole('sheep'), SHEEP_SORT);
export const CATTLE = whole('cattle', 'beasts?');

/** Without one of these a question isn't about stock: "breeding" alone may be anything. */
export const STOCK = either(
  SHEEP,
  CATTLE,
  whole('stock', 'head', 'animals?'),
  ...wordsOf(KIND_WORDS),
  ...wordsOf(GROUP_WORDS.filter(({ group }) => group !== 'Breeding')),
  ...wordsOf(BREED_WORDS),
);

/** Every word that says which stock is meant. */
export const ALL_STOCK = new RegExp(either(STOCK, ...wordsOf(GROUP_WORDS), ...wordsOf(SEX_WORDS)), 'g');

/** Words that change nothing about a head count. */
export const STOP_WORDS: ReadonlySet<string> = new Set(
  (
    'how many may much count number of do does i we you have has got get there are is in on at the a an my our all farm ' +
    "yard holding place moment now currently right today total altogether still here what's whats there's theres " +
    "i've we've ive weve please just left"
  ).split(' '),
);
