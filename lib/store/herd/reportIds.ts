import { select, type Db } from '@/lib/store/db';
import type { RegulatoryReport } from './reports';

export type Happened = Pick<RegulatoryReport, 'animalId' | 'kind' | 'happenedAt'>;

/**
 * A report's id comes from what happened: two phones without signal that both record a sale or a death owe one report. An
 * animal dies once, whatever day each of them gives.
 */
export const reportId = ({ animalId, kind, happenedAt }: Happened) =>
  kind === 'death' ? `${animalId}-death` : `${animalId}-${kind}-${happenedAt}`;

/**
 * A death or departure that was taken back leaves a note in the farm's history, whose id is this and its report's. So all
 * phones know of it, and of the id: the service host takes no report again under one that was deleted.
 */
const TAKEN_BACK = 'taken-back-';
export const takenBackNote = (report: string) => TAKEN_BACK + report;

/** Those notes, each with its report's id and that of the animal which it was about. */
export async function takenBackNotes(open?: Db) {
  const notes = await select<{ id: string }>(open, `SELECT id FROM events WHERE id GLOB '${TAKEN_BACK}*'`);
  return notes.map(({ id }) => {
    const report = id.slice(TAKEN_BACK.length);
    return { id, report, animalId: /^(.+)-(?:death|movement_off)(?:-|$)/.exec(report)?.[1] ?? '' };
  });
}

/** The ids of the animals whose death or departure was taken back. */
export const takenBackAnimals = async (open?: Db) =>
  (await takenBackNotes(open)).flatMap(({ animalId }) => animalId || []);

/**
 * Gives the ids for new reports of those days. One that is spent gets a number behind it, the same on all phones that know
 * the same: what it stood for was taken back, or the animal has moved the other way since, and moves once more.
 */
export async function newReportIds(db: Db, days: readonly string[]) {
  const moves = await db.all<{ id: string; animalId: string | null }>(
    `SELECT id, animalId FROM reports WHERE kind IN ('movement_on', 'movement_off')
       AND happenedAt IN (SELECT value FROM json_each(?)) ORDER BY createdAt, rowid`,
    JSON.stringify([...new Set(days)]),
  );
  const last = new Map(moves.map(({ animalId, id }) => [animalId, id]));
  const spent = new Set((await takenBackNotes(db)).map(({ report }) => report));
  for (const { animalId, id } of moves) if (last.get(animalId) !== id) spent.add(id);
  return (happened: Happened) => {
    const first = reportId(happened);
    let id = first;
    for (let nth = 2; spent.has(id); nth++) id = `${first}-${nth}`;
    return id;
  };
}
