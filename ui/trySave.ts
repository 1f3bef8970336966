import { tell, Told } from '@/lib/device/dialogs';
import { fullPhone } from '@/lib/device/fullPhone';

/**
 * Runs a screen's save. It gives null where that failed, and the farmer has been told: that nothing was written, or what
 * the save itself has to say (`Told`).
 */
export async function trySave<Result>(save: () => Promise<Result>) {
  try {
    return { result: await save() };
  } catch (error) {
    if (error instanceof Told) await tell(...error.words);
    else await tell("Didn't save", (await fullPhone()) ?? 'Try again in a minute.');
    return null;
  }
}
