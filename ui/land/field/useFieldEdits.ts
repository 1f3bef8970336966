import { useFocusEffect } from 'expo-router';
import { useCallback, useMemo, useState } from 'react';
import { isEdited, NO_EDITS, saveEdits, since, withEdits, type FieldEdits } from '@/lib/land/field/fieldForm';
import type { FieldRecord } from '@/lib/store/land/fields';
import { useAskToLeave } from '@/ui/kit/useAskToLeave';
import { trySave } from '@/ui/trySave';

/**
 * What is being changed of a field. It lies over the stored one, which other phones may change meanwhile, and is dropped
 * when the farmer goes on to another screen. Back asks before it loses them, and also while `begun` is set.
 */
export function useFieldEdits(stored: FieldRecord, reload: () => Promise<unknown>, begun = false) {
  const [edits, edit] = useState(NO_EDITS);
  const [saves, setSaves] = useState(0);
  useFocusEffect(useCallback(() => () => edit(NO_EDITS), []));
  const shown = useMemo(() => withEdits(stored, edits), [stored, edits]);
  const edited = isEdited(edits);
  const leave = useAskToLeave(edited || begun);

  /** Gives the field as it is stored then; null where that failed and the farmer was told. */
  const save = async () => {
    const saved = await trySave(() => saveEdits(stored.id, edits));
    if (!saved) return null;
    await reload(); // else what stood in the boxes before would come back for a moment
    edit((now) => since(edits, now));
    setSaves((count) => count + 1);
    return saved.result;
  };
  const change = (changed: FieldEdits['changed']) =>
    edit((was) => ({ ...was, changed: { ...was.changed, ...changed } }));
  return { ...shown, changed: edits.changed, typed: edits.typed, edited, saves, edit, change, save, leave };
}

export type EditedField = ReturnType<typeof useFieldEdits>;
