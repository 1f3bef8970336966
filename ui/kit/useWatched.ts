import { useSyncExternalStore } from 'react';
import type { Watched } from '@/lib/base/watched';

/** The value as it is now; the component is drawn again when it changes. */
export const useWatched = <Value>({ listen, get }: Watched<Value>) => useSyncExternalStore(listen, get, get);
