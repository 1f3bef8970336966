import { Told } from '@/lib/device/dialogs';
import { syncNow } from '@/lib/link/sync/sync';

/**
 * Where we file for the farm, what is to be changed may have gone to BCMS this morning, which the phone learns by a sync
 * alone: without one nothing changes.
 */
export const hearFirst = (what: string) =>
  syncNow().catch(() => {
    const why = `Tavrel files for you, and ${what} may have gone to BCMS already. Nothing was changed — try again when you have bars.`;
    throw new Told('Needs signal', why);
  });
