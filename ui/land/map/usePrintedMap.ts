import type { RefObject } from 'react';
import type { View } from 'react-native';
import type { Land } from '@/lib/land/map/mapRecords';
import { printedRoom, showFarmMap } from '@/lib/land/map/showFarmMap';
import { useMaking } from '@/ui/useMaking';
import type { FarmMapHandle } from '../FarmMap';

/** How long the map takes to come to rest and fetch its tiles, in milliseconds. */
const REST = 1800;

/** Makes the farm map's PDF out of a picture of the map. While `making`, the map shows plain fields with their names. */
export function usePrintedMap(map: RefObject<FarmMapHandle | null>, ground: RefObject<View | null>) {
  const { busy, make } = useMaking<'map'>('Couldn’t make the farm map');
  const print = async (land: Land) => {
    if (busy) return;
    await make('map', async () => {
      ground.current?.measure((_x, _y, width, height) => map.current?.fit(undefined, printedRoom(width, height)));
      await new Promise((rested) => setTimeout(rested, REST));
      await showFarmMap(land, await map.current?.snapshotDataUrl());
    });
  };
  return { making: busy !== null, print };
}
