import type { AnimalSex, CattleKind } from '@/lib/store/herd/animals';
import type { CattleGroup } from '@/lib/store/herd/groups';
import { whole } from './words';

/** The words by which a question names stock. */

type Named = { words: RegExp; label: string };

export const KIND_WORDS: readonly (Named & { kind: CattleKind })[] = [
  { kind: 'bull', words: whole('bulls?'), label: 'bulls' },
  { kind: 'steer', words: whole('steers?|bullocks?'), label: 'steers' },
  { kind: 'cow', words: whole('cows?'), label: 'cows' },
  { kind: 'heifer', words: whole('heifers?'), label: 'heifers' },
];

export const GROUP_WORDS: readonly (Named & { group: CattleGroup })[] = [
  { group: 'Calf', words: whole('calf|calves'), label: 'calves' },
  { group: 'Youngstock', words: whole('young ?stock'), label: 'youngstock' },
  { group: 'Store cattle', words: whole('stores?'), label: 'store cattle' },
  { group: 'Finishers', words: whole('finish\\w*|fats?'), label: 'finishers' },
  { group: 'Breeding', words: whole('breeding'), label: 'breeding stock' },
];

/** A breed is known by what its name in the records holds, in lower case. */
type BreedWords = Named & { names: readonly string[]; note?: string };

const BLUES = 'British and Belgian Blue counted together — they both get called Blues.';

export const BREED_WORDS: readonly BreedWords[] = [
  { words: whole('angus|aberdeen'), names: ['aberdeen angus'], label: 'Aberdeen Angus' },
  { words: whole('charolais'), names: ['charolais'], label: 'Charolais' },
  {
    words: whole('(?:(?:british|belgian) )?blues?'),
    names: ['british blue', 'belgian blue'],
    label: 'Blues',
    note: BLUES,
  },
  { words: whole('limousine?s?|limos?|lims?'), names: ['limousin'], label: 'Limousin' },
  { words: whole('herefords?'), names: ['hereford'], label: 'Hereford' },
  { words: whole('simmentals?'), names: ['simmental'], label: 'Simmental' },
  { words: whole('friesians?|holsteins?'), names: ['friesian', 'holstein'], label: 'Friesian/Holstein' },
  { words: whole('shorthorns?'), names: ['shorthorn'], label: 'Shorthorn' },
  { words: whole('salers'), names: ['salers'], label: 'Salers' },
  { words: whole('blondes?'), names: ['blonde'], label: "Blonde d'Aquitaine" },
  { words: whole('highlands?'), names: ['highland'], label: 'Highland' },
  { words: whole('jerseys?'), names: ['jersey'], label: 'Jersey' },
  { words: whole('dexters?'), names: ['dexter'], label: 'Dexter' },
  { words: whole('welsh blacks?'), names: ['welsh black'], label: 'Welsh Black' },
  { words: whole('south devons?'), names: ['south devon'], label: 'South Devon' },
  { words: whole('longhorns?'), names: ['longhorn'], label: 'Longhorn' },
];

export const SEX_WORDS: readonly { sex: AnimalSex; words: RegExp }[] = [
  { sex: 'female', words: whole('females?') },
  { sex: 'male', words: whole('males?') },
];

const either = (...choices: RegExp[]) => new RegExp(choices.map(({ source }) => source).join('|'));

export const CATTLE = whole('cattle|beasts?');
export const SHEEP = whole('sheep');
export const SHEEP_SORT = whole('ewes?|lambs?|tups?|rams?');

/** Words for some of the cattle or some of the sheep. */
export const SORT = either(
  SHEEP_SORT,
  ...[...KIND_WORDS, ...GROUP_WORDS, ...BREED_WORDS, ...SEX_WORDS].map(({ words }) => words),
);

/** Every word that says which stock is meant. */
export const ALL_STOCK = either(SORT, CATTLE, SHEEP, whole('(?:live)?stock|head(?:count)?|animals?'));
