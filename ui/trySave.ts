import { watched } from '@/lib/base/watched';
import { tell, Told } from '@/lib/device/dialogs';
import { fullPhone } from '@/lib/device/fullPhone';

/** Counts saves as they begin and end, for the tab bar: it takes no tap for a moment then (see `routes/(tabs)/_layout`). */
export const saves = watched(0);

/** The same for what was taken out of lists, for every page (see `ui/kit/Frame`). */
export const takenOut = watched(0);

const countIn = ({ get, set }: typeof saves) => set(get() + 1);

/**
 * Runs a screen's save. It gives null where that failed, and the farmer has been told: that nothing was written, or what
 * the save itself has to say (`Told`).
 */
export async function trySave<Result>(save: () => Promise<Result>) {
  countIn(saves);
  try {
    return { result: await save() };
  } catch (error) {
    if (error instanceof Told) await tell(...error.words);
    else await tell("Didn't save", (await fullPhone()) ?? 'Try again in a minute.');
    return null;
  } finally {
    countIn(saves);
  }
}

/**
 * The same where something goes out of a list, of records or of a form. The next line comes to lie under the thumb then,
 * so the page takes no tap for a moment, counted anew once it is saved.
 */
export async function takeOut(remove: () => unknown) {
  countIn(takenOut);
  const done = await trySave(async () => remove());
  countIn(takenOut);
  return done;
}
