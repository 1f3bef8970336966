import { makeFarm, type FarmOptions } from '@/dev/farm';
import type { AnyRow } from '@/lib/link/merge';
import { SYNCED } from '@/lib/store/schema';

/** The made-up farm that a new phone is shown; its rows' ids begin "test-". */
export function makeTestHerd(options: FarmOptions): Record<string, AnyRow[]> {
  const rows = makeFarm({ ...options, prefix: 'test-' });
  return Object.fromEntries(SYNCED.map((table) => [table, rows[table] as AnyRow[]]));
}
