import { parcelsInFile } from '../boundaryFile';
import type { Actions } from '../host';
import { farmOf, fieldAround } from '../parcels';

export const parcels: Actions<'fieldAt' | 'rpaParcels' | 'parcelsFromFile'> = {
  fieldAt: (_, { lat, lng }) => {
    const geometry = fieldAround([lng, lat]);
    return geometry ? { geometry } : { none: true };
  },
  rpaParcels: (_, { sbi }) => ({ parcels: farmOf(sbi) }),
  parcelsFromFile: (_, { file }) => ({ parcels: parcelsInFile(Buffer.from(file, 'base64')) }),
};
