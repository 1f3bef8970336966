import { useEffect, useState } from 'react';

/** Whether the component has been there for so many milliseconds. */
export function useAfter(ms: number) {
  const [over, setOver] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setOver(true), ms);
    return () => clearTimeout(timer);
  }, [ms]);
  return over;
}
