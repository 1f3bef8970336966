import { save, select, type Db } from '@/lib/store/db';
import { isDairyBreed } from '@/lib/store/herd/kinds';
import { metaOrNone, setMeta } from '@/lib/store/meta';

/** Whether the farm sells milk: it has said so, or keeps cattle of a dairy breed. What can't be read counts as no. */
export async function getDairy() {
  if (await metaOrNone('dairy')) return true;
  const breeds = await select<{ breed: string | null }>(
    undefined,
    "SELECT DISTINCT breed FROM animals WHERE status = 'on_farm' AND species = 'cattle'",
  ).catch(() => []);
  return breeds.some(({ breed }) => isDairyBreed(breed));
}

export const setDairy = (isDairy: boolean, open?: Db) => save((db) => setMeta('dairy', isDairy, db), open);
