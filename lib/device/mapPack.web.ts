import type * as phone from './mapPack';

export const noMapToKeep: typeof phone.noMapToKeep = () => 'browser';

export const keepMap: typeof phone.keepMap = async () => {
  throw new Error('A browser keeps no maps.');
};
