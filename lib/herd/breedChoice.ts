import { BREEDS, breedName, codeNamed } from './breeds';

/** How a breed is picked: from chips, or typed. Cattle are held by the register's codes, sheep by the breed's name. */

export const SHEEP_BREEDS = [
  'Texel',
  'Suffolk',
  'Mule',
  'Beltex',
  'Charollais',
  'Lleyn',
  'Cheviot',
  'Swaledale',
  'Blackface',
  'Welsh Mountain',
  'Romney',
  'Dorset',
  'Bluefaced Leicester',
  'Easycare',
  'Herdwick',
  'Crossbred',
] as const;

const CATTLE_CHIPS = [
  'LIM',
  'CH',
  'AA',
  'SIM',
  'BRB',
  'BB',
  'HE',
  'SAL',
  'BA',
  'BSH',
  'HOL',
  'FR',
  'JE',
  'SD',
  'WB',
  'DEX',
  'HIG',
  'LH',
] as const;

/** How many breeds are offered before the whole list is asked for. */
const SHORT = 6;

/** The code of a pure breed's cross, where the register has one. */
export const crossOf = (code: string) => (BREEDS[code] && BREEDS[`${code}X`] ? `${code}X` : null);

const isPure = (code: string) => code === 'DEX' || !code.endsWith('X');

/** A chosen breed as the chips show it: the breed itself, and whether it is its cross or was typed. */
type BreedChoice = { breed: string; isCross: boolean; isTyped: boolean };

export function readChoice(species: string, value: string): BreedChoice {
  if (species === 'sheep') return { breed: value, isCross: false, isTyped: !!value && !isSheepBreed(value) };
  const isCross = !!BREEDS[value] && !isPure(value);
  const breed = isCross ? value.slice(0, -1) : value;
  return { breed, isCross, isTyped: !!breed && !BREEDS[breed] };
}

const isSheepBreed = (name: string) => SHEEP_BREEDS.some((known) => known === name);

/** The breeds on offer: a few, or all where that was asked for or the chosen one isn't among the few. */
export function breedChips(species: string, value: string, more: boolean) {
  const codes: readonly string[] = species === 'sheep' ? SHEEP_BREEDS : CATTLE_CHIPS;
  const few = codes.slice(0, SHORT);
  const { breed } = readChoice(species, value);
  const all = more || (!!breed && !few.includes(breed));
  return { all, chips: (all ? codes : few).map((code) => ({ key: code, label: breedName(code) })) };
}

/** What a tap on a breed's chip chooses: nothing where it was chosen already. A cross stays one. */
export function tapBreed(species: string, value: string, tapped: string) {
  const { breed, isCross } = readChoice(species, value);
  if (breed === tapped) return '';
  return (isCross && crossOf(tapped)) || tapped;
}

/** What a typed text chooses: for cattle the code of the breed that it names, else the text itself. */
export const typeBreed = (species: string, text: string) => (species !== 'sheep' && codeNamed(text)) || text;
