import { selectOne, write } from '@/lib/store/db';
import { recordDisposal, type FallenStockEntry } from '@/lib/store/herd/reports';

/** The deaths that nobody is on record as having collected. */
export const withoutCollector = (deaths: readonly FallenStockEntry[]) =>
  deaths.filter(({ collector }) => !collector?.trim());

/**
 * Puts down who collected a dead animal. It says false, and writes nothing, where somebody did so already: another phone
 * may have been faster, and its document counts.
 */
export const collect = (disposal: Parameters<typeof recordDisposal>[0]) =>
  write(async (db) => {
    const waiting = await selectOne(
      db,
      `SELECT 1 FROM reports WHERE id = ? AND TRIM(COALESCE(collector, '')) = ''`,
      disposal.reportId,
    );
    if (waiting) await recordDisposal(disposal, db);
    return !!waiting;
  });
