import { Told } from '@/lib/device/dialogs';
import { getFarmCode } from '@/lib/link/call';
import { isFarmClosed } from '@/lib/link/closedFarm';
import { isGone, openFarmDoc } from '@/lib/link/documents';

/** The farm under which the service host keeps documents; null where it keeps none for this phone. */
export const keptFor = async () => ((await isFarmClosed()) ? null : getFarmCode());

/** The same for a document that can't be had without one. */
export async function neededFarm() {
  const code = await keptFor();
  if (code) return code;
  throw new Told('Not joined up yet', 'Set your farm code under More → Your data, and the document opens here.');
}

/** Opens a document that the service host keeps; false where it no longer does. */
export async function openStored(docPath: string) {
  const code = await neededFarm();
  const gone = await isGone(docPath, code).catch(() => {
    throw new Told("Couldn't open it", 'Try again when you have a signal.');
  });
  if (!gone) await openFarmDoc(docPath, code);
  return !gone;
}
