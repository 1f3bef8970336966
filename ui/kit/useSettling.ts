import { SLIP } from '@/lib/device/drawnDialogs';
import { useAfter } from './useAfter';

/**
 * The style of what a press moves or replaces: for a moment after `moved` changes it takes no tap, or the second of two
 * quick ones would press whatever stands there now.
 */
export const useSettling = (moved?: unknown) => !useAfter(SLIP, moved) && UNTOUCHED;

const UNTOUCHED = { pointerEvents: 'none' } as const;
