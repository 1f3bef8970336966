import type { Db } from './db';
import { metaOrNone } from './meta';

/**
 * How the farm's first records come to a phone that joined it, or that shows a made-up one: `coming`, or `late` once a
 * run for them has failed. Until they have come, a list with nothing in it says nothing.
 */
export type Arrival = 'coming' | 'late';

/** Null once they are here. */
export const arrival = async (open?: Db) => ((await metaOrNone('arrival', open)) || null) as Arrival | null;
