import type { Actions } from '../host';
import { notPlayed } from '../play';

export const parcels: Actions<'fieldAt' | 'rpaParcels' | 'parcelsFromFile'> = {
  fieldAt: () => notPlayed('The land register'),
  rpaParcels: () => notPlayed('The land register'),
  parcelsFromFile: () => notPlayed('Reading a boundary file'),
};
