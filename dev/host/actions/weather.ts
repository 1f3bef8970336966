import type { Actions } from '../host';
import { notPlayed } from '../play';

export const weather: Actions<'weather'> = { weather: () => notPlayed('The weather') };
