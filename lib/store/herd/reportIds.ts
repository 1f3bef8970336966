import { select, type Db } from '@/lib/store/db';
import type { RegulatoryReport } from './reports';

export type Happened = Pick<RegulatoryReport, 'animalId' | 'kind' | 'happenedAt'>;

/**
 * A report's id comes from what happened: two phones without signal that both record a sale or a death owe one report. An
 * animal dies once, whatever day each of them gives.
 */
export const reportId = ({ animalId, kind, happenedAt }: Happened) =>
  kind === 'death' ? `${animalId}-death` : `${animalId}-${kind}-${happenedAt}`;

/** Whether a report is, or was until it was taken back, that of an arrival. */
export const isOfArrival = ({ id }: Pick<RegulatoryReport, 'id'>) => id.includes('-movement_on-');

/** What becomes of the report of a death or move that was taken back: all phones know by it, and nobody files it. */
export const TAKEN_BACK = 'taken_back';

/**
 * Those reports, each with the animal that it was about. On farms from before there were any, a note in the farm's history
 * names the report, which was deleted.
 */
export async function takenBackReports(open?: Db) {
  const found = await select<{ id: string; animalId: string | null }>(
    open,
    `SELECT id, animalId FROM reports WHERE kind = '${TAKEN_BACK}'
     UNION SELECT SUBSTR(id, 12), NULL FROM events WHERE id GLOB 'taken-back-*'`,
  );
  return found.map(({ id, animalId }) => ({
    id,
    animalId: animalId ?? /^(.+)-(?:death|movement_off)(?:-|$)/.exec(id)?.[1] ?? '',
  }));
}

/**
 * Gives the ids for new reports of those days. One that is spent gets a number behind it, the same on all phones that know
 * the same: what it stood for was taken back, and a service host may have filed it; or the animal has moved the other way
 * since, and moves once more.
 */
export async function newReportIds(db: Db, days: readonly string[]) {
  const moves = await db.all<{ id: string; animalId: string | null }>(
    `SELECT id, animalId FROM reports WHERE kind IN ('movement_on', 'movement_off')
       AND happenedAt IN (SELECT value FROM json_each(?)) ORDER BY createdAt, rowid`,
    JSON.stringify([...new Set(days)]),
  );
  const last = new Map(moves.map(({ animalId, id }) => [animalId, id]));
  const spent = new Set((await takenBackReports(db)).map(({ id }) => id));
  for (const { animalId, id } of moves) if (last.get(animalId) !== id) spent.add(id);
  return (happened: Happened) => {
    const first = reportId(happened);
    let id = first;
    for (let nth = 2; spent.has(id); nth++) id = `${first}-${nth}`;
    return id;
  };
}
