import { selectOne, write } from '@/lib/store/db';
import { recordDisposal, type FallenStockEntry } from '@/lib/store/herd/reports';

/** The deaths that no collector's document was put down for, the latest first. */
export const uncollected = (deaths: readonly FallenStockEntry[]) => deaths.filter(({ collector }) => !collector);

/**
 * Puts down who collected a dead animal. It says false, and writes nothing, where somebody did so already: another phone
 * may have been faster, and its document counts.
 */
export const collect = (disposal: Parameters<typeof recordDisposal>[0]) =>
  write(async (db) => {
    const waiting = await selectOne(
      db,
      `SELECT 1 FROM reports WHERE id = ? AND COALESCE(collector, '') = ''`,
      disposal.reportId,
    );
    if (waiting) await recordDisposal(disposal, db);
    return !!waiting;
  });
