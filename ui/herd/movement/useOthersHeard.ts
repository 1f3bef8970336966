import { useCallback, useEffect, useRef, useState } from 'react';
import { atMost } from '@/lib/link/atMost';
import { syncNow, WAIT_FOR_OTHERS } from '@/lib/link/sync/sync';

export type OthersHeard = {
  /** The other phones' records are here, or won't come in time. */
  heard: boolean;
  /** Called as the last step is shown: from then on the farmer waits. */
  wait: () => void;
};

/** Hears of what the other phones have recorded, from the moment that a form opens and while it is filled in. */
export function useOthersHeard(): OthersHeard {
  const [heard, setHeard] = useState(false);
  const run = useRef<Promise<unknown>>(undefined);
  useEffect(() => {
    run.current = syncNow().catch(() => null); // without signal there is nothing to wait for
    void run.current.then(() => setHeard(true));
  }, []);
  const wait = useCallback(
    () => void atMost(WAIT_FOR_OTHERS, Promise.resolve(run.current)).then(() => setHeard(true)),
    [],
  );
  return { heard, wait };
}
