import { selectOne } from '@/lib/store/db';

/** Whether this phone joined a farm as staff: it puts down hours and holds no records. */
export const isWorkerPhone = async () =>
  (await selectOne<{ value: string }>(undefined, `SELECT value FROM meta WHERE key = 'role'`))?.value === 'worker';
