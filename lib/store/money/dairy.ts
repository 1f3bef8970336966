import { save, select, type Db } from '@/lib/store/db';
import { isDairyBreed } from '@/lib/store/herd/kinds';
import { metaOrNone, setMeta } from '@/lib/store/meta';

/** Whether the farm sells milk: it has said so, or keeps cattle of a dairy breed. What can't be read counts as no, but ends an open save. */
export async function getDairy(open?: Db) {
  if (await metaOrNone('dairy', open)) return true;
  const breeds = await select<{ breed: string | null }>(
    open,
    "SELECT DISTINCT breed FROM animals WHERE status = 'on_farm' AND species = 'cattle'",
  ).catch(() => []);
  return breeds.some(({ breed }) => isDairyBreed(breed));
}

export const setDairy = (isDairy: boolean, open?: Db) => save((db) => setMeta('dairy', isDairy, db), open);
