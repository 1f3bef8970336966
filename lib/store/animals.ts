import type { Row } from './schema';

export type AnimalSpecies = 'cattle' | 'sheep';
export type AnimalSex = 'male' | 'female';
export type AnimalStatus = 'on_farm' | 'moved_off' | 'dead';
export type CattleKind = 'bull' | 'steer' | 'cow' | 'heifer';

export type AnimalRecord = Row<
  'animals',
  {
    species: AnimalSpecies;
    sex: AnimalSex | null;
    status: AnimalStatus;
    maleType: 'bull' | 'steer' | null;
    femaleType: 'cow' | 'heifer' | null;
  }
>;

/** What an animal is called on screen: its tag, or its mother's until it has one. */
export const animalLabel = ({ tag, damTag }: Pick<AnimalRecord, 'tag' | 'damTag'>) =>
  tag || (damTag ? `Untagged calf — dam ${damTag}` : 'Untagged calf');
