import { save, select, selectOne, type Db } from '@/lib/store/db';
import { id, nowIso } from '@/lib/store/ids';
import { forgetRow, insert, saveMany, update } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';

export type ShiftRecord = Row<'shifts'>;
type NewShift = { worker: string; workedOn: string; hours: number; rate?: number | null };

/** Hours that the farmer puts down need no approval. */
export const addShift = ({ worker, workedOn, hours, rate }: NewShift, open?: Db) =>
  save(async (db) => {
    await insert(db, 'shifts', { id: id(), worker, workedOn, hours, rate, approved: 1, createdAt: nowIso() });
  }, open);

export const listShifts = (open?: Db) =>
  select<ShiftRecord>(open, 'SELECT * FROM shifts ORDER BY workedOn DESC, createdAt DESC');

export const getShift = (shiftId: string, open?: Db) =>
  selectOne<ShiftRecord>(open, 'SELECT * FROM shifts WHERE id = ?', shiftId);

/** Hours put down on worker phones that wait for the farmer. */
export const shiftsToApprove = (open?: Db) =>
  select<ShiftRecord>(open, 'SELECT * FROM shifts WHERE approved = 0 ORDER BY workedOn DESC, worker');

/** Approves hours, at a rate where one is given; without it they keep the rates they have. */
export const approveShifts = (ids: string[], rate?: number | null, open?: Db) =>
  saveMany('shifts', ids, rate && rate > 0 ? { approved: 1, rate } : { approved: 1 }, open);

/** Gives a rate to those of the listed shifts that have none; 0 is one. */
export const rateShifts = (ids: string[], rate: number, open?: Db) =>
  save(async (db) => {
    const sql = 'UPDATE shifts SET rate = ? WHERE rate IS NULL AND id IN (SELECT value FROM json_each(?))';
    await db.run(sql, rate, JSON.stringify(ids));
  }, open);

type ShiftChange = Partial<Pick<ShiftRecord, 'hours' | 'workedOn' | 'rate'>>;

export const updateShift = (shiftId: string, change: ShiftChange, open?: Db) =>
  save((db) => update(db, 'shifts', shiftId, change), open);

export const deleteShift = (shiftId: string, open?: Db) => save((db) => forgetRow('shifts', shiftId, db), open);
