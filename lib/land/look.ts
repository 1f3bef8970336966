import { metaOrNone } from '@/lib/store/meta';

/** The assistant's daily look at the farm. */
export type FarmLook = { headline: string };

/** The last look that the phone has kept. */
export async function savedLook(): Promise<FarmLook | null> {
  const headline = (await metaOrNone('tovo:look'))?.headline;
  return typeof headline === 'string' ? { headline } : null;
}
