import { useCallback, useLayoutEffect, useRef } from 'react';

type Ids = ReadonlySet<string>;

/** Gives what changes the picked set as it is now: the wand reads faster than the wizard draws. */
export function usePicks(chosen: Ids, onChange: (ids: Set<string>) => void) {
  const now = useRef(chosen);
  const latest = useRef(onChange);
  useLayoutEffect(() => void (now.current = chosen), [chosen]);
  useLayoutEffect(() => void (latest.current = onChange), [onChange]);
  return useCallback((edit: (ids: Set<string>) => unknown) => {
    const ids = new Set(now.current);
    edit(ids);
    now.current = ids;
    latest.current(ids);
  }, []);
}
