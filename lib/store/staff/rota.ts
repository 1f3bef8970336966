import { save, select, type Db } from '@/lib/store/db';
import { id, nowIso } from '@/lib/store/ids';
import { insert } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';

export type RotaEntry = Row<'rota'>;

/** A worker down for a day, with the hours that the same name worked on it: null while there are none. */
export type RotaDay = RotaEntry & { workedHours: number | null };

export const addRota = ({ worker, onDate, job }: { worker: string; onDate: string; job?: string | null }, open?: Db) =>
  save(async (db) => {
    await insert(db, 'rota', {
      id: id(),
      worker: worker.trim(),
      onDate,
      job: job?.trim() || null,
      createdAt: nowIso(),
    });
  }, open);

/** The rota stays on this phone, so there is nobody to tell of the delete. */
export const removeRota = (entryId: string, open?: Db) =>
  save((db) => db.run('DELETE FROM rota WHERE id = ?', entryId), open);

/** The rota of a month, counted from 0 for January. */
export function rotaForMonth(year: number, month: number, open?: Db) {
  const firstOf = (index: number) => new Date(Date.UTC(year, index, 1)).toISOString().slice(0, 10);
  return select<RotaDay>(
    open,
    `SELECT rota.*, (SELECT SUM(hours) FROM shifts WHERE worker = rota.worker AND workedOn = rota.onDate) AS workedHours
     FROM rota WHERE onDate >= ? AND onDate < ? ORDER BY onDate, worker`,
    firstOf(month),
    firstOf(month + 1),
  );
}
