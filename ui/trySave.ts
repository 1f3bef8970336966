import { tell } from '@/lib/device/dialogs';
import { fullPhone } from '@/lib/device/fullPhone';

/** Runs a screen's save. It gives null where that failed: then nothing was written, and the farmer has been told so. */
export async function trySave<Result>(save: () => Promise<Result>) {
  try {
    return { result: await save() };
  } catch {
    await tell("Didn't save", (await fullPhone()) ?? 'Try again in a minute.');
    return null;
  }
}
