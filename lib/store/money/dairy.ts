import { save, select, type Db } from '@/lib/store/db';
import { isDairyBreed } from '@/lib/store/herd/kinds';
import { getMetaValue, setMeta } from '@/lib/store/meta';

/** Whether the farm sells milk: it has said so, or keeps cattle of a dairy breed. What can't be read counts as no. */
export async function getDairy() {
  if ((await getMetaValue('dairy').catch(() => null)) === '1') return true;
  const breeds = await select<{ breed: string | null }>(
    undefined,
    "SELECT DISTINCT breed FROM animals WHERE status = 'on_farm' AND species = 'cattle'",
  ).catch(() => []);
  return breeds.some(({ breed }) => isDairyBreed(breed));
}

export const setDairy = (isDairy: boolean, open?: Db) =>
  save(async (db) => {
    await setMeta(db, 'dairy', isDairy ? '1' : '0');
  }, open);
