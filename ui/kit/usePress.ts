import { useRef } from 'react';

/**
 * Guards a button that saves: a press is ignored while the promise that the last one returned is unsettled, so a
 * wet thumb can't record a thing twice. There is no time lock, which would swallow quick taps.
 */
export function usePress<Args extends unknown[]>(onPress?: ((...args: Args) => unknown) | null) {
  const busy = useRef(false);
  return (...args: Args) => {
    if (busy.current) return;
    const work = onPress?.(...args);
    if (!isPromise(work)) return;
    busy.current = true;
    // A failure goes on to the app's error hooks, as if nobody had looked.
    void work.finally(() => (busy.current = false));
  };
}

const isPromise = (work: unknown): work is Promise<unknown> =>
  typeof (work as Promise<unknown> | undefined)?.finally === 'function';
