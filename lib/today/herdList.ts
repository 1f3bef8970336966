import { todayIso } from '@/lib/base/days';
import { bcmsChanges } from '@/lib/herd/import/bcmsChanges';
import { bcmsHerdList } from '@/lib/herd/import/bcmsHerd';
import { parseChd, type ChdHerdFile } from '@/lib/herd/import/herdFile';
import { getFarmCode } from '@/lib/link/call';
import { oneByOne } from '@/lib/link/oneByOne';
import { syncNow } from '@/lib/link/sync/sync';
import { writeFor } from '@/lib/link/writeFor';
import { addListed, fillBlanksFromBcms, markGone } from '@/lib/store/herd/herdImport';
import { getFilingManagedByUs } from '@/lib/store/herd/reports';
import type { HerdMismatch } from './rows';

/**
 * Brings the register into step with the list of the farm's cattle that BCMS gave out this morning. As the farm's agent
 * we add and take off what differs, where the list is surely this farm's. Otherwise it gives how much does, for the
 * farmer to sort out. It gives undefined when there is no list to go by. However many screens ask, one such step runs at
 * a time.
 */
export const followHerdList = oneByOne(async (): Promise<HerdMismatch | null | undefined> => {
  const farm = await getFarmCode();
  const list = await bcmsHerdList();
  if (!farm || !list) return undefined;
  const herd = parseChd(list.csv);
  if (!herd.ok) return undefined;
  await fillBlanksFromBcms(herd.animals).catch(() => 0);
  const isAgent = await getFilingManagedByUs();
  let changes = await bcmsChanges(herd, list.takenAt);
  const differs = changes.toAdd.length + changes.gone.length > 0;
  if (differs && (await hearFirst(`${farm} ${list.takenAt}`, isAgent && changes.isOurs))) {
    await applyList(herd, list.takenAt, farm).catch(() => {}); // the next look tries again
    changes = await bcmsChanges(herd, list.takenAt);
  }
  const { toAdd, gone, takenBack, isOurs } = changes;
  if (isAgent && isOurs) return mismatch(0, takenBack.length);
  return mismatch(toAdd.length, gone.length + takenBack.length);
});

const mismatch = (toAdd: number, gone: number) => (toAdd || gone ? { toAdd, gone } : null);

/** The list for which the other phones were last heard. One that is left to the farmer is looked at often, and needs no more. */
let heardFor: string | undefined;

/**
 * Another phone may have recorded meanwhile what this one is about to change, or to ask about. Nobody waits here, so it's
 * heard out, and without signal nothing changes.
 */
async function hearFirst(list: string, willChange: boolean) {
  if (!willChange && heardFor === list) return false;
  const heard = await syncNow().catch(() => null);
  if (heard) heardFor = list;
  return !!heard;
}

/** Adds and takes off what differs now, where we are the farm's agent and the list is surely its own. */
const applyList = (herd: ChdHerdFile, takenAt: string | undefined, farm: string) =>
  writeFor(farm, async (db) => {
    if (!(await getFilingManagedByUs(db))) return;
    const { toAdd, gone, isOurs } = await bcmsChanges(herd, takenAt, db);
    if (!isOurs) return;
    if (toAdd.length) await addListed(toAdd, db);
    await markGone(gone, 'moved_off', todayIso(), db);
  });
