import { todayIso } from '@/lib/base/days';
import { createFarmBackup, HasToStay, joinFarm } from '@/lib/link/farm/farm';
import { armAutoSync, syncNow } from '@/lib/link/sync/sync';
import { getDb, write } from '@/lib/store/db';
import { editing } from './device';
import { anyEdit, firstEdit, type Draw } from './edits';

// The app of one phone: built as one piece, and run anew for each phone and each start.

/** What the app does when it is opened. */
export async function start() {
  await getDb();
  armAutoSync(async () => {});
  syncNow().catch(() => {});
}

/** One save of the farmer's. */
export const edit = (draw: Omit<Draw, 'today'>, isFirst: boolean) =>
  write(async (db) => {
    editing();
    await (isFirst ? firstEdit : anyEdit)(db, { ...draw, today: todayIso() });
  });

export { createFarmBackup, HasToStay, joinFarm, syncNow };
