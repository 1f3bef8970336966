import type { Actions } from '../host';
import { notPlayed } from '../play';

export const landFacts: Actions<'fieldFacts'> = { fieldFacts: () => notPlayed('The land maps') };
