import { addDays, isDay, todayIso } from '@/lib/base/days';
import { select, type Db } from '@/lib/store/db';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { bcmsDifferences, missingFromExport, type IncomingAnimal } from '@/lib/store/herd/herdImport';
import { ctsBirths } from '@/lib/store/herd/reports';
import { isComplete, type ChdHerdFile } from './herdFile';

/** BCMS hears of a birth, movement or death days after it, and its list is hours old when it reaches the phone. */
const DAYS_TO_KNOW = 7;

/**
 * What BCMS's list, taken at a moment, has that the register lacks, and the cattle that BCMS has had time to know of and
 * doesn't list: those alone can have gone off the farm.
 */
export async function bcmsChanges(list: ChdHerdFile, takenAt?: string, open?: Db) {
  const { toAdd, gone } = await bcmsDifferences(list.animals, open);
  if (!isComplete(list)) return { toAdd, gone: [] };
  return { toAdd, gone: await longKnown(gone, listDay(list, takenAt), open) };
}

/**
 * The same for a list in any other form, taken to be of today. One that names none of the cattle here isn't the farm's
 * own, but a market's for instance, and says nothing of who has gone.
 */
export async function listChanges(animals: readonly IncomingAnimal[], open?: Db) {
  const { toAdd, gone } = await bcmsDifferences(animals, open);
  const here = await missingFromExport([], open);
  return { toAdd, gone: gone.length < here.length ? await longKnown(gone, todayIso(), open) : [] };
}

/** The day as of which the list speaks, by this phone's clock too, which dated the records. */
const listDay = ({ exportedOn }: ChdHerdFile, takenAt?: string) =>
  [exportedOn, takenAt?.slice(0, 10)].filter(isDay).reduce((first, day) => (day < first ? day : first), todayIso());

type Reported = { animalId: string; owed: number; last: string | null };

/** Those of the cattle about which BCMS was told all there is to tell, long enough before that day to list them on it. */
async function longKnown(cattle: readonly AnimalRecord[], day: string, open?: Db) {
  if (!cattle.length) return [];
  const by = addDays(day, -DAYS_TO_KNOW);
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
