/**
 * Sync runs, switches of farm and whatever else writes the farm's tables from outside go one at a time, so that no
 * farm's rows land in another's, and no run undoes what another one is about to send.
 */
let last: Promise<unknown> = Promise.resolve();
let current = new AbortController();

/** Waits for those who asked before, then works; `signal` tells that the work is no longer wanted. */
export function inTurn<T>(work: (signal: AbortSignal) => Promise<T>): Promise<T> {
  const { signal } = current;
  const mine = last.then(() => {
    if (signal.aborted) throw new Error(ENDED);
    return work(signal);
  });
  last = mine.catch(() => {});
  return mine;
}

const ENDED = 'The records were removed from this phone';

/** Ends the work under way and all that waits, then works: for wiping the phone. */
export function endTurns<T>(work: () => Promise<T>): Promise<T> {
  current.abort();
  current = new AbortController();
  return inTurn(work);
}

/** Ends a run's step once its records are gone. */
export function stillWanted(signal: AbortSignal) {
  if (signal.aborted) throw new Error(ENDED);
}
