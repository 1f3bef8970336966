import { todayIso } from '@/lib/base/days';
import { groupBy } from '@/lib/base/groupBy';
import { save, type Db } from '@/lib/store/db';
import { forgetRow, insertAll, insertIfNew, update } from '@/lib/store/rows';
import { animalLabel, animalsHere, getAnimal, type AnimalRecord, type AnimalStatus } from './animals';
import { newEvent, type AnimalEvent } from './events';
import { newReportIds, reportId, takenBackAnimals, takenBackNote, type Happened } from './reportIds';
import type { RegulatoryReport } from './reports';

/** Taking back a death or a departure that was recorded by mistake, and what follows from it on the other phones. */

/** The deaths and moves of animals in the order in which they were recorded: that is how each got its status. */
const comingsAndGoings = (animalIds: readonly string[], db: Db) =>
  db.all<AnimalEvent>(
    `SELECT * FROM events WHERE animalId IN (SELECT value FROM json_each(?))
       AND +type IN ('death', 'movement_off', 'movement_on') ORDER BY createdAt, rowid`,
    JSON.stringify(animalIds),
  );

/** Where one animal's events leave it. */
function statusAfter(events: readonly AnimalEvent[]): AnimalStatus {
  if (events.some(({ type }) => type === 'death')) return 'dead';
  return events.at(-1)?.type === 'movement_off' ? 'moved_off' : 'on_farm';
}

const noteOf = (report: string, label: string, { kind }: Pick<Happened, 'kind'>) => {
  const details = `${label} — ${kind === 'death' ? 'death' : 'move off'} taken back, recorded by mistake`;
  const note = newEvent({ animalId: null, type: 'note', happenedAt: todayIso(), details });
  return { ...note, id: takenBackNote(report) };
};

export type TakenBack = {
  animal: AnimalRecord;
  kind: 'death' | 'movement_off';
  /** What was owed to the cattle register for it, as it stood; none where a list had taken the animal off. */
  reports: RegulatoryReport[];
};

/**
 * Takes back what took an animal off the farm, as its status tells: its death or its last departure. Nothing else about
 * the animal changes. It gives null where another phone has taken that back, or told of something else, meanwhile.
 */
export const takeBack = ({ id: animalId, status: shown }: Pick<AnimalRecord, 'id' | 'status'>, open?: Db) =>
  save(async (db): Promise<TakenBack | null> => {
    const animal = await getAnimal(animalId, db);
    if (shown === 'on_farm' || animal?.status !== shown) return null;
    const kind = shown === 'dead' ? 'death' : 'movement_off';
    const events = await comingsAndGoings([animalId], db);
    const last = events.findLastIndex(({ type }) => type === kind);
    const cameBefore = events.slice(0, Math.max(0, last)).findLast(({ type }) => type === 'movement_on');
    // Two phones may each have recorded it, also on different days; an earlier departure, from which it came back, stays.
    const isMeant = ({ createdAt }: Pick<AnimalEvent, 'createdAt'>) =>
      kind === 'death' || !cameBefore || createdAt > cameBefore.createdAt;
    const taken = events.filter((event) => event.type === kind && isMeant(event));
    const owed = await db.all<RegulatoryReport>(
      'SELECT * FROM reports WHERE animalId = ? AND kind = ? ORDER BY createdAt',
      animalId,
      kind,
    );
    const reports = owed.filter(isMeant);
    for (const { id } of taken) await forgetRow('events', id, db);
    for (const { id } of reports) await forgetRow('reports', id, db);

    const happenedAt = taken.at(-1)?.happenedAt ?? todayIso();
    const ids = reports.length ? reports.map(({ id }) => id) : [reportId({ animalId, kind, happenedAt })];
    const notes = ids.map((id) => noteOf(id, animalLabel(animal), { kind }));
    await insertAll(db, 'events', notes, 'INSERT OR IGNORE');
    const status = statusAfter(events.filter((event) => !taken.includes(event)));
    await update(db, 'animals', animalId, { status });
    return { animal: { ...animal, status }, kind, reports };
  }, open);

/**
 * The animals on the farm whose death or departure was taken back. The cattle register may have been told of it, or had
 * them off its list before: that they aren't on it says nothing of whether they are here.
 */
export async function hereAfterAll(open?: Db): Promise<ReadonlySet<string>> {
  const takenBack = new Set(await takenBackAnimals(open));
  if (!takenBack.size) return new Set();
  return new Set((await animalsHere(open)).flatMap(({ id }) => (takenBack.has(id) ? [id] : [])));
}

/** Whether an event stands that is what a report was about: of its day, and the animal didn't come on between the two. */
const stands = (report: RegulatoryReport, events: readonly AnimalEvent[]) =>
  events.some(({ type, happenedAt, createdAt }) => {
    if (type !== report.kind || happenedAt !== report.happenedAt) return false;
    const [from = '', to = ''] = [createdAt, report.createdAt].sort();
    return !events.some((on) => on.type === 'movement_on' && on.createdAt > from && on.createdAt < to);
  });

/**
 * Makes the records agree where one phone took back what another has recorded for itself, or recorded anew: a death or
 * departure that nobody took back stands. `lost` are the reports that were deleted elsewhere: one whose event stands is
 * owed under another id.
 */
export async function settleTakenBack(db: Db, lost: readonly RegulatoryReport[]) {
  const animals = [...(await takenBackAnimals(db)), ...lost.flatMap(({ animalId }) => animalId ?? [])];
  if (!animals.length) return;
  const events = groupBy(await comingsAndGoings(animals, db), ({ animalId }) => animalId);
  for (const report of lost) {
    const { id, animalId, animalTag, happenedAt } = report;
    if (!stands(report, events.get(animalId) ?? [])) continue;
    await insertIfNew(db, 'events', noteOf(id, animalTag, report));
    const idFor = await newReportIds(db, [happenedAt]);
    // The register may have been told since that the first was a mistake.
    await insertIfNew(db, 'reports', { ...report, id: idFor(report), reportedAt: null });
    db.changed();
  }
  const living = await db.all<Pick<AnimalRecord, 'id' | 'status'>>(
    `SELECT id, status FROM animals WHERE status <> 'dead' AND id IN (SELECT value FROM json_each(?))`,
    JSON.stringify([...events.keys()]),
  );
  for (const { id, status: shown } of living) {
    const status = statusAfter(events.get(id) ?? []);
    if (status === 'on_farm' || status === shown) continue;
    await update(db, 'animals', id, { status });
    db.changed();
  }
}

/** Whether an animal came back after all its departures. One that was sold may have its purchase written down only later. */
function cameBack(events: readonly AnimalEvent[] = []) {
  const last = events.at(-1);
  return last?.type === 'movement_on' && events.every(({ happenedAt }) => happenedAt <= last.happenedAt);
}

/**
 * Of the animals that another phone has sold, this one may know that they went to market unsold and are home again: who
 * came back last is here.
 */
export async function settleUnsold(db: Db, sold: readonly string[]) {
  if (!sold.length) return; // as in most runs
  const events = groupBy(await comingsAndGoings(sold, db), ({ animalId }) => animalId);
  const home = sold.filter((id) => cameBack(events.get(id)));
  const settled = await db.run(
    `UPDATE animals SET status = 'on_farm' WHERE status = 'moved_off' AND id IN (SELECT value FROM json_each(?))`,
    JSON.stringify(home),
  );
  if (settled) db.changed();
}
