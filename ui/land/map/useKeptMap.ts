import { useRef, useState } from 'react';
import { tell, Told } from '@/lib/device/dialogs';
import { keepForNoSignal } from '@/lib/land/map/keepForNoSignal';
import type { FieldRecord } from '@/lib/store/land/fields';

/** How long the last words stay, in milliseconds. */
const READ = 4000;

/** Saves the map for places without signal; `saying` tells how far it is. */
export function useKeptMap() {
  const [saying, say] = useState<string | null>(null);
  const busy = useRef(false);
  const keep = async (fields: readonly FieldRecord[]) => {
    if (busy.current) return;
    busy.current = true;
    try {
      await keepForNoSignal(fields, say);
      await new Promise((read) => setTimeout(read, READ));
      say(null);
    } catch (error) {
      say(null);
      if (!(error instanceof Told)) throw error;
      await tell(...error.words);
    } finally {
      busy.current = false;
    }
  };
  return { saying, keep };
}
