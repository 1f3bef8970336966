import { addDays, isDay, todayIso } from '@/lib/base/days';
import { parseChd, type ChdHerdFile } from '@/lib/herd/herdFile';
import { bcmsHerdList } from '@/lib/link/bcmsHerd';
import { getFarmCode } from '@/lib/link/call';
import { oneByOne } from '@/lib/link/oneByOne';
import { syncNow } from '@/lib/link/sync';
import { writeFor } from '@/lib/link/writeFor';
import { select, type Db } from '@/lib/store/db';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { bcmsDifferences, fillBlanksFromBcms, importAnimals, markGone } from '@/lib/store/herd/herdImport';
import { getFilingManagedByUs, ctsBirths } from '@/lib/store/herd/reports';
import type { HerdMismatch } from './rows';

/** BCMS hears of a birth, movement or death days after it, and its list is hours old when it reaches the phone. */
const DAYS_TO_KNOW = 7;

/**
 * Brings the register into step with the list of the farm's cattle that BCMS gave out this morning. As the farm's agent
 * we add and take off what differs; otherwise it gives how much does, for the farmer to sort out. It gives undefined
 * when there is no list to go by. However many screens ask, one such step runs at a time.
 */
export const followHerdList = oneByOne(async (): Promise<HerdMismatch | null | undefined> => {
  const farm = await getFarmCode();
  const list = await bcmsHerdList();
  if (!farm || !list) return undefined;
  const herd = parseChd(list.csv);
  if (!herd.ok) return undefined;
  await fillBlanksFromBcms(herd.animals).catch(() => 0);
  if (await getFilingManagedByUs()) {
    await applyList(herd, listDay(herd, list.takenAt), farm).catch(() => {}); // the next look tries again
    return null;
  }
  const { toAdd, gone } = await bcmsDifferences(herd.animals);
  return toAdd.length || gone.length ? { toAdd: toAdd.length, gone: gone.length } : null;
});

/** The day as of which the list speaks, by this phone's clock too, which dated the records. */
const listDay = ({ exportedOn }: ChdHerdFile, takenAt?: string) =>
  [exportedOn, takenAt?.slice(0, 10)].filter(isDay).reduce((first, day) => (day < first ? day : first), todayIso());

async function applyList(herd: ChdHerdFile, day: string, farm: string) {
  const found = await changes(herd, day);
  if (!found.toAdd.length && !found.gone.length) return;
  // Another phone may have recorded meanwhile what this one is about to change.
  if (!(await syncNow())) return;
  await writeFor(farm, async (db) => {
    if (!(await getFilingManagedByUs(db))) return;
    const { toAdd, gone } = await changes(herd, day, db);
    if (toAdd.length) await importAnimals(toAdd, db);
    await markGone(gone, 'moved_off', todayIso(), db);
  });
}

/** What the list has that the register lacks, and the cattle that BCMS has had time to know of and doesn't list. */
async function changes({ animals, declaredCount }: ChdHerdFile, day: string, open?: Db) {
  const { toAdd, gone } = await bcmsDifferences(animals, open);
  // Without its closing count the list may have been cut short.
  return { toAdd, gone: declaredCount === null ? [] : await longKnown(gone, addDays(day, -DAYS_TO_KNOW), open) };
}

type Reported = { animalId: string; owed: number; last: string | null };

/** Those of the cattle about which BCMS was told all there is to tell, by the day `by`. */
async function longKnown(cattle: readonly AnimalRecord[], by: string, open?: Db) {
  if (!cattle.length) return [];
  const reports = await select<Reported>(
    open,
    `SELECT animalId, MAX(COALESCE(reportedAt, '') = '') AS owed, MAX(reportedAt) AS last FROM reports
     WHERE animalId IN (SELECT value FROM json_each(?)) GROUP BY animalId`,
    JSON.stringify(cattle.map(({ id }) => id)),
  );
  const reported = new Map(reports.map((report) => [report.animalId, report]));
  const beingFiled = new Set((await ctsBirths(open)).map(({ animalId }) => animalId));
  const isOld = (day?: string | null) => !day || day.slice(0, 10) <= by;
  return cattle.filter(({ id, dob, arrivedOn, createdAt, passportAppliedAt }) => {
    const report = reported.get(id);
    if (report?.owed || beingFiled.has(id) || (!arrivedOn && !passportAppliedAt)) return false;
    return [dob, arrivedOn, createdAt, passportAppliedAt, report?.last].every(isOld);
  });
}
