import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { scanPassports, type PassportScan } from '@/lib/herd/tags/passports';
import type { AnimalRecord } from '@/lib/store/herd/animals';

/** Photographs passports. A picker that was left hears nothing of what they say. */
export function usePassportPhoto(
  animals: readonly AnimalRecord[],
  onRead: (scan: PassportScan<AnimalRecord>) => unknown,
) {
  const [reading, setReading] = useState(false);
  const left = useRef<AbortController>(null);
  const latest = useRef(onRead);
  useLayoutEffect(() => void (latest.current = onRead), [onRead]);
  useEffect(() => () => left.current?.abort(), []);
  const take = async () => {
    left.current = new AbortController();
    setReading(true);
    const scan = await scanPassports(animals, left.current.signal).finally(() => setReading(false));
    if (scan) await latest.current(scan);
  };
  return { reading, take };
}
