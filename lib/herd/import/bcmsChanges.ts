import { tagKey } from '@/lib/base/compareTags';
import { addDays, isDay, todayIso } from '@/lib/base/days';
import { select, type Db } from '@/lib/store/db';
import { cattleHere, type AnimalRecord } from '@/lib/store/herd/animals';
import { bcmsDifferences, type HerdDifferences, type IncomingAnimal } from '@/lib/store/herd/herdImport';
import { goneByList } from '@/lib/store/herd/mayLeave';
import { TAKEN_BACK } from '@/lib/store/herd/reportIds';
import { ctsBirths } from '@/lib/store/herd/reports';
import { hereAfterAll } from '@/lib/store/herd/takeBack';
import { isComplete, type ChdHerdFile } from './herdFile';

/** BCMS hears of a birth, movement or death days after it, and its list is hours old when it reaches the phone. */
const DAYS_TO_KNOW = 7;

/** What a list has that the farm lacks, also by an earlier list alone, and the cattle that have gone off the farm by it. */
export type ListChanges = HerdDifferences & {
  /** Cattle that it lacks because of a death or departure that the farmer took back: BCMS has to put them right. */
  takenBack: AnimalRecord[];
  /** How many of the farm's cattle it names, and how many there are. */
  named: number;
  here: number;
};

/**
 * The changes by BCMS's list, taken at a moment. `isOurs` tells whether it is surely this farm's: another holding's list
 * lacks most of the cattle, and so does that of a farm that sold them, which only the farmer can tell apart.
 */
export async function bcmsChanges(
  list: ChdHerdFile,
  takenAt?: string,
  open?: Db,
): Promise<ListChanges & { isOurs: boolean }> {
  const { known, back, ...changes } = await compare(list.animals, { day: listDay(list, takenAt), takenAt }, open);
  const lost = changes.gone.length;
  const isOurs = lost <= known / 10 || (lost <= 2 && lost <= known / 2);
  const all = { ...changes, toAdd: [...changes.toAdd, ...back], isOurs };
  return isComplete(list) ? all : { ...all, gone: [], takenBack: [] };
}

/**
 * The same for a list in any other form, taken to be of today. One that names fewer than half of the cattle isn't the
 * farm's own, but a market's or a dealer's, and says nothing of who has gone or is back.
 */
export async function listChanges(animals: readonly IncomingAnimal[], open?: Db): Promise<ListChanges> {
  const { known, back, ...changes } = await compare(animals, { day: todayIso() }, open);
  return changes.gone.length <= known / 2
    ? { ...changes, toAdd: [...changes.toAdd, ...back], takenBack: [] }
    : { ...changes, gone: [], takenBack: [] };
}

/** Of a list the day and, of the one that the service host fetched, the moment. */
type AsOf = { day: string; takenAt?: string };

/**
 * Only cattle that BCMS has had time to know of by the list's day can have gone, and only they tell whose list it is:
 * `known` is how many there are. `back` are those on it that only an earlier list took off, under the farm's tags.
 */
async function compare(animals: readonly IncomingAnimal[], { day, takenAt }: AsOf, open?: Db) {
  const { gone, ...differences } = await bcmsDifferences(animals, open);
  const cattle = await cattleHere(open);
  const tagged = cattle.filter(({ tag }) => tagKey(tag));
  const known = await longKnown(tagged, day, open);
  const missing = new Set(gone.map(({ id }) => id));
  const lost = known.filter(({ id }) => missing.has(id));
  const stay = await hereAfterAll(open);
  const takenBack = lost.filter(({ id }) => stay.has(id));
  const before = takenAt ?? `${day}T24`;
  const off = new Set((await goneByList(open)).flatMap(({ tag, listedAt }) => (listedAt < before ? tagKey(tag) : [])));
  return {
    ...differences,
    back: [
      ...animals.filter(({ tag }) => off.has(tagKey(tag))),
      ...differences.otherTags.flatMap(({ animal: { tag }, listed: [other] }) =>
        off.has(tagKey(tag)) ? { ...animals.find((animal) => animal.tag === other)!, tag } : [],
      ),
    ],
    gone: lost.filter(({ id }) => !stay.has(id)),
    takenBack,
    known: known.length - takenBack.length,
    named: tagged.length - gone.length,
    here: cattle.length,
  };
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
     WHERE kind <> '${TAKEN_BACK}' AND animalId IN (SELECT value FROM json_each(?)) GROUP BY animalId`,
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
