import { useCallback, useRef, useState, type SetStateAction } from 'react';

/**
 * State of which `latest.current` is what it was set to last: a busy phone shows the finger's last move only after a button
 * was pressed, and what that does goes by `latest`.
 */
export function useLatest<State extends object>(start: () => State) {
  const [shown, show] = useState(start);
  const latest = useRef(shown);
  const set = useCallback((change: SetStateAction<State>) => {
    latest.current = typeof change === 'function' ? change(latest.current) : change;
    show(latest.current);
  }, []);
  return [shown, set, latest] as const;
}
