import { tell, Told } from '@/lib/device/dialogs';
import { keepForNoSignal, mapSaving } from '@/lib/land/map/keepForNoSignal';
import type { FieldRecord } from '@/lib/store/land/fields';
import { useWatched } from '@/ui/kit/useWatched';

/** Saves the map for places without signal; `saying` tells how far it is. */
export function useKeptMap() {
  const saying = useWatched(mapSaving);
  const keep = async (fields: readonly FieldRecord[]) => {
    try {
      await keepForNoSignal(fields);
    } catch (error) {
      if (!(error instanceof Told)) throw error;
      await tell(...error.words);
    }
  };
  return { saying, keep };
}
