import { tell } from '@/lib/device/dialogs';

/** Runs a screen's save and says whether it worked. Where it didn't, nothing was written, and the farmer is told so. */
export async function trySave(save: () => Promise<unknown>) {
  try {
    await save();
    return true;
  } catch {
    await tell("Didn't save", 'Try again in a minute.');
    return false;
  }
}
