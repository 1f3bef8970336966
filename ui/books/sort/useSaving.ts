import { useState } from 'react';
import { trySave } from '@/ui/trySave';

/** A save whose button says that it runs. It tells whether all went well; the farmer knows if it didn't. */
export function useSaving() {
  const [saving, setSaving] = useState(false);
  const run = async (save: () => Promise<unknown>) => {
    setSaving(true);
    const saved = await trySave(save);
    setSaving(false);
    return !!saved;
  };
  return { saving, run };
}
