import { inTurn } from '@/lib/link/sync/turns';
import { advanceGroups } from '@/lib/store/herd/groups';

/**
 * Moves up the cattle that are old enough, and gives the moves. It waits until a sync run under way has ended, however
 * that went: what a farmer decided about them on another phone may come with it.
 */
export const moveUp = () => inTurn(() => advanceGroups());
