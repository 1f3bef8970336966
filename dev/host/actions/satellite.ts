import type { Actions } from '../host';
import { notPlayed } from '../play';

export const satellite: Actions<'satLatest' | 'fieldGreen'> = {
  satLatest: () => notPlayed('The satellite'),
  fieldGreen: () => notPlayed('The satellite'),
};
