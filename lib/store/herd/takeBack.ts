import { todayIso } from '@/lib/base/days';
import { save, select, type Db } from '@/lib/store/db';
import { forgetRow, update, updateAll } from '@/lib/store/rows';
import { animalLabel, getAnimal, type AnimalRecord } from './animals';
import { reportId } from './reportIds';
import { openReport, TAKEN_BACK, type RegulatoryReport, type ReportKind } from './reports';
import { comingsAndGoings, isByList, statusAfter } from './whereabouts';

/** Taking back a death or a move that was recorded by mistake, and what follows from it on the other phones. */

/** What brought an animal where its status says that it is. */
export const LAST_MOVE = { dead: 'death', moved_off: 'movement_off', on_farm: 'movement_on' } as const;

export type TakenBack = {
  animal: AnimalRecord;
  kind: ReportKind;
  /** What was owed to the cattle register for it, as it stood; none where a list had taken the animal off. */
  reports: RegulatoryReport[];
};

/**
 * Takes back what brought an animal where it is, as its status tells: its death, its last departure or its last arrival.
 * Nothing else about the animal changes. It gives null where another phone has taken that back, or told of something else,
 * meanwhile.
 */
export const takeBack = ({ id: animalId, status: shown }: Pick<AnimalRecord, 'id' | 'status'>, open?: Db) =>
  save(async (db): Promise<TakenBack | null> => {
    const animal = await getAnimal(animalId, db);
    if (animal?.status !== shown) return null;
    const kind = LAST_MOVE[shown];
    const events = await comingsAndGoings([animalId], db);
    const last = events.findLastIndex(({ type }) => type === kind);
    if (last < 0 && kind === 'movement_on') return null;
    const turned = events.slice(0, Math.max(0, last)).findLast(({ type }) => type !== kind);
    // Two phones may each have recorded it, also on different days; an earlier one, after which it went the other way, stays.
    // An animal may be down as having come twice: only the last arrival is meant.
    const isMeant = ({ createdAt, happenedAt }: Pick<RegulatoryReport, 'createdAt' | 'happenedAt'>) =>
      kind === 'death' ||
      ((!turned || createdAt > turned.createdAt) &&
        (kind !== 'movement_on' || happenedAt === events[last]!.happenedAt));
    const taken = events.filter((event) => event.type === kind && isMeant(event));
    const owed = await db.all<RegulatoryReport>(
      'SELECT * FROM reports WHERE animalId = ? AND kind = ? ORDER BY createdAt',
      animalId,
      kind,
    );
    const reports = owed.filter(isMeant);
    for (const { id } of taken) await forgetRow('events', id, db);
    // Where a list had taken it off none was owed: one is written down for the other phones alone.
    const happened = { animalId, kind, happenedAt: taken.at(-1)?.happenedAt ?? todayIso() };
    if (!reports.length) await openReport(db, { ...happened, animalTag: animalLabel(animal) });
    const ids = reports.length ? reports.map(({ id }) => id) : [reportId(happened)];
    await updateAll(db, 'reports', ids, { kind: TAKEN_BACK, reportedAt: todayIso() }); // nobody is to tell of it

    const left = events.filter((event) => !taken.includes(event));
    const wasHere = kind !== 'movement_on' || Date.parse(taken[0]!.createdAt) - Date.parse(animal.createdAt) > 60_000;
    const status = left.length ? statusAfter(left) : wasHere ? 'on_farm' : 'moved_off';
    const change: Partial<AnimalRecord> = { status };
    if (kind === 'movement_on' && taken.some(({ happenedAt }) => happenedAt === animal.arrivedOn))
      change.arrivedOn = left.findLast(({ type }) => type === kind)?.happenedAt ?? null;
    await update(db, 'animals', animalId, change);
    return { animal: { ...animal, ...change }, kind, reports };
  }, open);

/**
 * The animals on the farm whose death or departure was taken back. The cattle register may have been told of it, or had
 * them off its list before: that they aren't on it says nothing of whether they are here.
 */
export async function hereAfterAll(open?: Db): Promise<ReadonlySet<string>> {
  const found = await select<{ id: string }>(
    open,
    `SELECT id FROM animals WHERE status = 'on_farm' AND id IN
       (SELECT animalId FROM reports WHERE kind = '${TAKEN_BACK}' AND id NOT GLOB '*-movement_on-*')`,
  );
  return new Set(found.map(({ id }) => id));
}

/** What one phone took back, and another has recorded for itself or recorded anew, stands and is owed. */
export async function oweWhatStands(db: Db) {
  const taken = await db.all<RegulatoryReport>('SELECT * FROM reports WHERE kind = ?', TAKEN_BACK);
  if (!taken.length) return; // as in most runs
  const animals = JSON.stringify(taken.map(({ animalId }) => animalId));
  const owed = await db.all<RegulatoryReport>(
    'SELECT * FROM reports WHERE kind <> ? AND animalId IN (SELECT value FROM json_each(?))',
    TAKEN_BACK,
    animals,
  );
  const has = new Set(owed.map(reportId));
  const labels = new Map(taken.map(({ animalId, animalTag }) => [animalId, animalTag]));
  const spent = new Set(taken.map(({ id }) => id));
  for (const event of await comingsAndGoings(JSON.parse(animals), db)) {
    const what = { animalId: event.animalId, kind: event.type as ReportKind, happenedAt: event.happenedAt };
    if (isByList(event) || has.has(reportId(what)) || !spent.has(reportId(what))) continue;
    has.add(reportId(what));
    await openReport(db, { ...what, animalTag: labels.get(event.animalId)! });
    db.changed();
  }
}
