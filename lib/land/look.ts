import { getMetaValue, readJson } from '@/lib/store/meta';

/** The assistant's daily look at the farm. */
export type FarmLook = { headline: string };

/** The last look that the phone has kept. */
export async function savedLook(): Promise<FarmLook | null> {
  const look = readJson(await getMetaValue('tovo:look').catch(() => null)) as Partial<FarmLook> | null;
  return typeof look?.headline === 'string' ? { headline: look.headline } : null;
}
