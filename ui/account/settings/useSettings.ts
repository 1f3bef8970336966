import { useState } from 'react';
import { isEdited, withEdits, type FarmSettings, type SettingsForm } from '@/lib/account/settings/farmSettings';
import { saveFarmSettings } from '@/lib/account/settings/saveSettings';
import { choose } from '@/lib/device/dialogs';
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
      const since = vatScheme === stored.vatScheme ? undefined : await choose(...NEW_SCHEME);
      if (since === 'Go back') return;
      setSaving(true);
      const saved = await trySave(() => saveFarmSettings(edits, since && SINCE[since]));
      if (!saved) return setSaving(false);
      await inFront();
      leave();
    },
  };
}

const SINCE = { 'From today': 'from today', 'It always was': 'always' } as const;
const NEW_SCHEME = [
  'Is your VAT scheme new?',
  'If it changes today, papers from before go on counting as they did. If it always was this one, the books of past years are counted anew.',
  [{ label: 'Go back', style: 'cancel' }, 'It always was', 'From today'],
] as const;

export type Settings = ReturnType<typeof useSettings>;
