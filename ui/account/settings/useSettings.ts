import { useState } from 'react';
import { isEdited, withEdits, type FarmSettings, type SettingsForm } from '@/lib/account/settings/farmSettings';
import { saveFarmSettings } from '@/lib/account/settings/saveSettings';
import { isSure } from '@/lib/device/dialogs';
import { useAnswers } from '@/ui/kit/useAnswers';
import { useAskToLeave } from '@/ui/kit/useAskToLeave';
import { useInFront } from '@/ui/kit/useInFront';
import { trySave } from '@/ui/trySave';

type Texts = { [Name in keyof SettingsForm]: SettingsForm[Name] extends string ? Name : never }[keyof SettingsForm];

/** What is being changed of the settings. It lies over the stored ones, which other phones may change meanwhile. */
export function useSettings({ form: stored }: FarmSettings) {
  const { answers: edits, answer: edit } = useAnswers<Partial<SettingsForm>>({});
  const [saving, setSaving] = useState(false);
  const leave = useAskToLeave(isEdited(stored, edits), saving);
  const inFront = useInFront();
  const shown = withEdits(stored, edits);
  return {
    shown,
    edit,
    /** For a box to type in. */
    typed: (name: Texts) => ({ value: shown[name], onChangeText: (text: string) => edit({ [name]: text }) }),
    /** For chips to pick from. */
    picked: <Name extends Texts>(name: Name) => ({
      value: shown[name],
      onChange: (key: SettingsForm[Name]) => edit({ [name]: key }),
    }),
    save: async () => {
      const { vatScheme = stored.vatScheme } = edits;
      if (vatScheme !== stored.vatScheme && !(await isSure(...NEW_SCHEME))) return;
      setSaving(true);
      const saved = await trySave(() => saveFarmSettings(edits));
      if (!saved) return setSaving(false);
      await inFront();
      leave();
    },
  };
}

const NEW_SCHEME = [
  'Change your VAT scheme?',
  'The books of past years are counted anew with it too, so their profit may change.',
  'Change it',
  'Go back',
] as const;

export type Settings = ReturnType<typeof useSettings>;
