import { useEffect, useState } from 'react';
import { seemsDone } from '@/lib/base/seemsDone';

/** How far the assistant seems to have come with what it began at that moment, in per cent. */
export function useSeemsDone(began: number) {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 250);
    return () => clearInterval(timer);
  }, []);
  return seemsDone((now - began) / 1000);
}
