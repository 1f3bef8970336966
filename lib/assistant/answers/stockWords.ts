import type { CattleKind } from '@/lib/store/herd/animals';
import type { CattleGroup } from '@/lib/store/herd/groups';

/** The words by which a question names stock, in lower case. */

/** One of these words or phrases, whole. */
const whole = (...words: string[]) => new RegExp(`\\b(?:${words.join('|')})\\b`);

export type Named = { words: RegExp; label: string };

export const KIND_WORDS: readonly (Named & { kind: CattleKind })[] = [
  { kind: 'bull', words: whole('bulls?'), label: 'bulls' },
  { kind: 'steer', words: whole('steers?', 'bullocks?'), label: 'steers' },
  { kind: 'cow', words: whole('cows?'), label: 'cows' },
  { kind: 'heifer', words: whole('heifers?'), label: 'heifers' },
];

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
