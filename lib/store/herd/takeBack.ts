import { todayIso } from '@/lib/base/days';
import { save, type Db } from '@/lib/store/db';
import { forgetRow, update, updateAll } from '@/lib/store/rows';
import { animalLabel, animalsHere, getAnimal, type AnimalRecord } from './animals';
import type { AnimalEvent } from './events';
import { isOfArrival, reportId, TAKEN_BACK, takenBackReports } from './reportIds';
import { openReport, type RegulatoryReport, type ReportKind } from './reports';
import { arrivalAmong, comingsAndGoings, isByList, isUnwritten, statusAfter } from './whereabouts';

/** Taking back a death or a move that was recorded by mistake, and what follows from it on the other phones. */

/** What brought an animal where its status says that it is. */
export const LAST_MOVE = { dead: 'death', moved_off: 'movement_off', on_farm: 'movement_on' } as const;

export type TakenBack = {
  animal: AnimalRecord;
  kind: ReportKind;
  /** What was owed to the cattle register for it, as it stood; none where a list had taken the animal off. */
  reports: RegulatoryReport[];
};

/** The day on which an animal came last. */
export async function lastCameOn(animalId: string) {
  const events = await comingsAndGoings([animalId]);
  return events.findLast(({ type }) => type === 'movement_on')?.happenedAt;
}

type Shown = Pick<AnimalRecord, 'id' | 'status'> & {
  /** When it came last, as the farmer saw it: once another phone has taken that back, the arrival before it is the last. */
  cameOn?: string;
};

/**
 * Takes back what brought an animal where it is, as its status tells: its death, its last departure or its last arrival.
 * Nothing else about the animal changes. It gives null where another phone has taken that back, or told of something else,
 * meanwhile.
 */
export const takeBack = ({ id: animalId, status: shown, cameOn }: Shown, open?: Db) =>
  save(async (db): Promise<TakenBack | null> => {
    const animal = await getAnimal(animalId, db);
    if (animal?.status !== shown) return null;
    const kind = LAST_MOVE[shown];
    const events = await comingsAndGoings([animalId], db);
    const isMeant = ofLastMove(kind, events);
    const taken = events.filter((event) => event.type === kind && isMeant(event));
    const happenedAt = taken.at(-1)?.happenedAt ?? todayIso();
    if (kind === 'movement_on' && (taken.every(isUnwritten) || (cameOn && cameOn !== happenedAt))) return null;
    const all = await db.all<RegulatoryReport>('SELECT * FROM reports WHERE animalId = ?', animalId);
    const reports = all.filter((report) => report.kind === kind && isMeant(report));

    for (const { id } of taken) await forgetRow('events', id, db);
    // Where a list had taken it off none was owed: one is written down for the other phones alone.
    const marked = reports.length
      ? reports.map(({ id }) => id)
      : await openReport(db, { animalId, animalTag: animalLabel(animal), kind, happenedAt });
    await markTakenBack(marked, db);

    const left = events.filter((event) => !taken.includes(event));
    const arrivals = [...taken, ...all.filter(isOfArrival)]; // also those taken back before
    const neverCame = kind === 'movement_on' && !left.length && !wasKnownBefore(animal, arrivals);
    const change = { status: neverCame ? 'moved_off' : statusAfter(left), arrivedOn: arrivalAmong(left) } as const;
    await update(db, 'animals', animalId, change);
    return { animal: { ...animal, ...change }, kind, reports };
  }, open);

type Told = Pick<AnimalEvent, 'happenedAt' | 'createdAt'>;

/**
 * Tells what was written down of the last such move. Two phones may each have recorded a death or departure, also on
 * different days; what came before the animal turned round is another one. Of two arrivals only the last is meant.
 */
function ofLastMove(kind: ReportKind, events: readonly AnimalEvent[]): (told: Told) => boolean {
  if (kind === 'death') return () => true;
  const last = events.findLastIndex(({ type }) => type === kind);
  const turned = events.findLast(({ type }, i) => type !== kind && i < last);
  const when = ({ happenedAt, createdAt }: Told) => `${happenedAt} ${createdAt}`;
  return (told) =>
    (!turned || when(told) > when(turned)) && (kind === 'movement_off' || told.happenedAt === events[last]?.happenedAt);
}

/** An arrival puts an animal that is new on the register there in the same save. */
const wasKnownBefore = ({ createdAt }: AnimalRecord, arrivals: readonly Told[]) =>
  !arrivals.some((arrival) => Date.parse(arrival.createdAt) - Date.parse(createdAt) <= 60_000);

/**
 * The animals on the farm whose death or departure was taken back. The cattle register may have been told of it, or had
 * them off its list before: that they aren't on it says nothing of whether they are here.
 */
export async function hereAfterAll(open?: Db): Promise<ReadonlySet<string>> {
  const left = (await takenBackReports(open)).filter((report) => !isOfArrival(report));
  if (!left.length) return new Set();
  const here = new Set((await animalsHere(open)).map(({ id }) => id));
  return new Set(left.flatMap(({ animalId }) => (here.has(animalId) ? animalId : [])));
}

/**
 * What one phone took back, and another has recorded for itself or recorded anew, stands and is owed. Once that is taken back,
 * too, nothing is: whoever did so may not have known of the new report.
 */
export async function oweWhatStands(db: Db) {
  const taken = await takenBackReports(db);
  if (!taken.length) return; // as on most farms
  const animals = [...new Set(taken.map(({ animalId }) => animalId))];
  const owed = await db.all<RegulatoryReport>(
    'SELECT * FROM reports WHERE kind <> ? AND animalId IN (SELECT value FROM json_each(?))',
    TAKEN_BACK,
    JSON.stringify(animals),
  );
  const isOwed = new Set(owed.map(reportId));
  const spent = new Set(taken.map(({ id }) => id));
  const stands = new Set<string>();
  for (const event of await comingsAndGoings(animals, db)) {
    const { animalId, happenedAt, details } = event;
    const what = { animalId, kind: event.type as ReportKind, happenedAt };
    const id = reportId(what);
    if (isByList(event) || isUnwritten(event) || stands.has(id)) continue;
    stands.add(id);
    if (isOwed.has(id) || !spent.has(id)) continue;
    const animal = await getAnimal(animalId!, db);
    const place = /^Moved (?:off to|on from) (.+)$/.exec(details)?.[1];
    if (animal) await openReport(db, { ...what, animalTag: animalLabel(animal), place });
    db.changed();
  }
  const undone = owed.filter((report) => !report.reportedAt && !stands.has(reportId(report)));
  if (!undone.length) return;
  await markTakenBack(
    undone.map(({ id }) => id),
    db,
  );
  db.changed();
}

/** Nobody files what has been reported. */
const markTakenBack = (reportIds: readonly string[], db: Db) =>
  updateAll(db, 'reports', reportIds, { kind: TAKEN_BACK, reportedAt: todayIso() });
