import type { RefObject } from 'react';
import type { View } from 'react-native';
import { tell } from '@/lib/device/dialogs';
import type { Spot } from '@/lib/device/mapTypes';
import { outlinedOf } from '@/lib/land/map/mapFeatures';
import type { Land } from '@/lib/land/map/mapRecords';
import { printedRoom } from '@/lib/land/map/printedPicture';
import { showFarmMap } from '@/lib/land/map/showFarmMap';
import { arrival } from '@/lib/store/arrival';
import { useMaking } from '@/ui/useMaking';
import type { FarmMapHandle } from '../FarmMap';

/** How long the map takes to come to rest and fetch its tiles, in milliseconds. */
const REST = 1800;

/** Makes the farm map's PDF out of a picture of the map. While `making`, the map shows plain fields without words. */
export function usePrintedMap(map: RefObject<FarmMapHandle | null>, ground: RefObject<View | null>) {
  const { busy, make } = useMaking<'map'>('Couldn’t make the farm map');
  const print = async (land: Land) => {
    if (busy) return;
    if (await arrival()) return tell('Your farm’s records aren’t all here yet', 'Make the map once they’re in.');
    await make('map', async () => {
      const size = await new Promise<Spot>((measured) =>
        ground.current!.measure((_x, _y, width, height) => measured([width, height])),
      );
      const all = outlinedOf([...land.fields, ...land.buildings]).map(({ outline }) => outline);
      map.current?.fit(all, printedRoom(size));
      await new Promise((rested) => setTimeout(rested, REST));
      const image = await map.current?.snapshotDataUrl();
      await showFarmMap(land, image ? { image, size, spotOf: map.current!.spotOf } : null);
    });
  };
  return { making: busy !== null, print };
}
