import { makeFarm, type FarmOptions } from '@/dev/farm';
import type { AnyRow } from '@/lib/link/sync/merge';
import { SYNCED } from '@/lib/store/schema';
import { BUSINESS_KEYS, SETTING_KEYS } from '@/lib/store/settings';

/** The made-up farm that a new phone is shown, with its settings; the rows' ids begin "test-". */
export function makeTestHerd(options: FarmOptions): Record<string, AnyRow[]> {
  const rows = makeFarm({ ...options, prefix: 'test-' });
  const settings = rows.meta.filter(({ key }) => ([...SETTING_KEYS, ...BUSINESS_KEYS] as string[]).includes(key));
  return { ...Object.fromEntries(SYNCED.map((table) => [table, rows[table] as AnyRow[]])), meta: settings };
}
