import { write, type Db } from '@/lib/store/db';
import { meta } from '@/lib/store/meta';

/** Stores what the service host answered about a farm, unless the phone has left that farm meanwhile. */
export const writeFor = (joinCode: string, work: (db: Db) => Promise<unknown>) =>
  write(async (db) => {
    if ((await meta('farmCode', db)) === joinCode) await work(db);
  });
