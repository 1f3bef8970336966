import { useEffect, useState } from 'react';
import { scanForDevices } from '@/lib/device/ble';

/** The names of the Bluetooth devices heard so far, in that order. None where there is no Bluetooth to listen with. */
export function useNearby() {
  const [names, setNames] = useState<readonly string[]>([]);
  useEffect(
    () => scanForDevices(({ name }) => name && setNames((was) => (was.includes(name) ? was : [...was, name]))),
    [],
  );
  return names;
}
