import { offlineManager } from '@rnmapbox/maps';
import { MAPBOX_TOKEN, SATELLITE } from './mapStyle';
import { keepInTurns } from './mapTurns';
import type { Point } from './mapTypes';

/** Why no map can be kept for places without signal: a browser keeps none, and without a key there is none to fetch. */
export const noMapToKeep = (): 'browser' | 'key' | null => (MAPBOX_TOKEN ? null : 'key');

/**
 * Keeps the satellite map between a south-west and a north-east corner, in place of the one kept before, and gives its size
 * in bytes. Meanwhile it tells the per cent that have come.
 */
export const keepMap = ([southWest, northEast]: readonly [Point, Point], onPercent: (percent: number) => void) =>
  keepInTurns(
    {
      status: async (name) => (await (await offlineManager.getPack(name))?.status().catch(() => null)) ?? null,
      begin: (name, onMore, onFailure) =>
        offlineManager.createPack(
          { name, styleURL: SATELLITE, minZoom: 11, maxZoom: 17, bounds: [northEast, southWest] },
          (_, { percentage }) => onMore(percentage),
          (_, { message }) => onFailure(message),
        ),
      remove: (name) => offlineManager.deletePack(name),
    },
    onPercent,
  );
