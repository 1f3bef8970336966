import type { Db } from '@/lib/store/db';
import type { RegulatoryReport } from './reports';

export type Happened = Pick<RegulatoryReport, 'animalId' | 'kind' | 'happenedAt'>;

/**
 * A report's id comes from what happened: two phones without signal that both record a sale or a death owe one report. An
 * animal dies once, whatever day each of them gives.
 */
export const reportId = ({ animalId, kind, happenedAt }: Happened) =>
  kind === 'death' ? `${animalId}-death` : `${animalId}-${kind}-${happenedAt}`;

/**
 * Gives the ids for new reports of those days. An animal that went, came back and goes again on one day has a number behind
 * its second one, the same on all phones that know the same.
 */
export async function newReportIds(db: Db, days: readonly string[]) {
  const moves = await db.all<{ id: string; animalId: string | null }>(
    `SELECT id, animalId FROM reports WHERE kind IN ('movement_on', 'movement_off')
       AND happenedAt IN (SELECT value FROM json_each(?)) ORDER BY createdAt, rowid`,
    JSON.stringify([...new Set(days)]),
  );
  const last = new Map(moves.map(({ animalId, id }) => [animalId, id]));
  const spent = new Set(moves.flatMap(({ animalId, id }) => (last.get(animalId) === id ? [] : id)));
  // What was taken back may have been filed: a service host need not file it a second time under that id.
  const old = await db.all<{ id: string }>(
    `SELECT id FROM reports WHERE kind = 'taken_back' UNION SELECT SUBSTR(id, 12) FROM events WHERE id GLOB 'taken-back-*'`,
  );
  for (const { id } of old) spent.add(id);
  return (happened: Happened) => {
    const first = reportId(happened);
    let id = first;
    for (let nth = 2; spent.has(id); nth++) id = `${first}-${nth}`;
    return id;
  };
}
