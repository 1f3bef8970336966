import { useRef, useState } from 'react';

/** What a screen has under way, by name. Of each name one runs at a time: a second press does nothing. */
export function useRunning() {
  const names = useRef(new Set<string>());
  const [running, setRunning] = useState<readonly string[]>([]);
  const change = (work: () => void) => {
    work();
    setRunning([...names.current]);
  };
  const run = async (name: string, work: () => Promise<unknown>) => {
    if (names.current.has(name)) return;
    change(() => names.current.add(name));
    try {
      await work();
    } finally {
      change(() => names.current.delete(name));
    }
  };
  return { run, busy: running.length > 0, isRunning: (name: string) => running.includes(name) };
}

export type Running = ReturnType<typeof useRunning>;
