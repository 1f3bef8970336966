import { save, select, type Db } from '@/lib/store/db';
import { id, nowIso } from '@/lib/store/ids';
import { insert } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';

export type VisitorRecord = Row<'visitors'>;

type NewVisitor = Pick<VisitorRecord, 'name' | 'visitedOn'> & Partial<Pick<VisitorRecord, 'reason' | 'vehicle'>>;

export const addVisitor = (visitor: NewVisitor, open?: Db) =>
  save(async (db) => {
    await insert(db, 'visitors', { ...visitor, id: id(), createdAt: nowIso() });
  }, open);

/** The latest visit first. */
export const listVisitors = (open?: Db) =>
  select<VisitorRecord>(open, 'SELECT * FROM visitors ORDER BY visitedOn DESC, createdAt DESC');
