import { notifyNow } from '@/lib/device/notify';
import { getFarmCode } from '@/lib/link/call';
import { sendPhotosAnew } from '@/lib/link/waiting/photos';
import { writeFor } from '@/lib/link/writeFor';
import type { Db } from '@/lib/store/db';
import { meta, removeMeta, setMeta } from '@/lib/store/meta';
import { RUN_NOTES } from '@/lib/store/settings';

/** Whether this phone's farm was closed on another one: its records are here and nowhere else. */
export async function isFarmClosed(open?: Db) {
  const code = await getFarmCode(open);
  return code !== null && (await meta('closedFarm', open)) === code;
}

/** The farm that the service host keeps for this phone; null where it keeps none, or no longer. */
export const keptFor = async (open?: Db) => ((await isFarmClosed(open)) ? null : getFarmCode(open));

/** The service host no longer knows the farm. The records stay, and so does the code until there is a new one. */
export async function noteClosed(joinCode: string) {
  if (await isFarmClosed()) return;
  await writeFor(joinCode, async (db) => {
    await setMeta('closedFarm', joinCode, db);
    await removeMeta('arrival', db);
    await removeMeta('filingManagedByUs', db); // nobody files for it any more
    await removeMeta('ctsBirths', db);
    await removeMeta('agentFormSentAt', db); // it was filed against that farm
  });
  await notifyNow({
    title: 'Your farm is no longer backed up',
    body: 'It was closed on another phone. Your records are still on this one: open Your data to back them up again.',
    data: { screen: '/your-data' },
  });
}

/** What this phone had settled with the closed farm, and would hold against a new one. */
const SETTLED = ['closedFarm', 'joining', 'newcomer', 'workerCode', 'billAddress', 'referrals', ...RUN_NOTES] as const;

/** Leaves the closed farm for a new one, which then gets all that this phone holds. */
export async function leaveClosed(db: Db) {
  for (const key of SETTLED) await removeMeta(key, db);
  await sendPhotosAnew(db);
}
