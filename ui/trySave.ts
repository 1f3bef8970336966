import { useState } from 'react';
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

/** The same for a wizard, whose button says when the save is running. */
export function useSave() {
  const [saving, setSaving] = useState(false);
  const save = async <Result>(work: () => Promise<Result>) => {
    setSaving(true);
    const saved = await trySave(work);
    if (!saved) setSaving(false); // once it is saved the wizard only has to go
    return saved;
  };
  return { saving, save };
}
