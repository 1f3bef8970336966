import { useSyncExternalStore } from 'react';
import { onPackChange, pack } from '@/lib/base/regions';

/** The region's rules in force, for a screen that is to be drawn again when they change. */
export const usePack = () => useSyncExternalStore(onPackChange, pack);
