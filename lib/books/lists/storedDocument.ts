import { Told } from '@/lib/device/dialogs';
import { getFarmCode } from '@/lib/link/call';
import { isKeptNoMore, openFarmDoc } from '@/lib/link/documents';
import { isFarmClosed, keptFor } from '@/lib/link/farm/closedFarm';

const NOT_JOINED = [
  'Not joined up yet',
  'Set your farm code under More → Your data, and the document opens here.',
] as const;

/** The farm under which the service host keeps documents, for one that can't be had without. */
export async function neededFarm() {
  const code = await keptFor();
  if (!code) throw new Told(...NOT_JOINED);
  return code;
}

/** Opens a document that the service host keeps; false where it no longer does, as after the farm was closed. */
export async function openStored(docPath: string) {
  const code = await getFarmCode();
  if (!code) throw new Told(...NOT_JOINED);
  const gone =
    (await isFarmClosed()) ||
    (await isKeptNoMore(docPath, code).catch(() => {
      throw new Told("Couldn't open it", 'Try again when you have a signal.');
    }));
  if (!gone) await openFarmDoc(docPath, code);
  return !gone;
}
