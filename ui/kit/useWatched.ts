import { useSyncExternalStore } from 'react';
import type { Watched } from '@/lib/base/watched';

/** The value as it is now; the component is drawn again when it changes. */
export const useWatched = <Value>({ listen, get }: Watched<Value>) => useSyncExternalStore(listen, get, get);

/** A part of it: the component isn't drawn again for the rest. It must be the same each time that it hasn't changed. */
export const useWatchedPart = <Value, Part>({ listen, get }: Watched<Value>, part: (value: Value) => Part) =>
  useSyncExternalStore(
    listen,
    () => part(get()),
    () => part(get()),
  );
