import { useEffect, useState } from 'react';

/** Whether the component, or what it shows now, has been there for so many milliseconds. */
export function useAfter(ms: number, shown?: unknown) {
  const [since, setSince] = useState<{ shown: unknown }>();
  useEffect(() => {
    const timer = setTimeout(() => setSince({ shown }), ms);
    return () => clearTimeout(timer);
  }, [ms, shown]);
  return !!since && since.shown === shown;
}
