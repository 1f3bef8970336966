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
export function useSettings({ form: stored, hasPapers }: FarmSettings) {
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
      const isAsked = vatScheme !== stored.vatScheme && hasPapers;
      const since = isAsked ? await choose(...NEW_SCHEME) : undefined;
      if (since === 'Go back') return;
      setSaving(true);
      const saved = await trySave(() => saveFarmSettings(edits, { fromToday: since === 'From today' }));
      if (!saved) return setSaving(false);
      await inFront();
      leave();
    },
  };
}

const NEW_SCHEME = [
  'Is your VAT scheme new?',
  'If it changes today, your books go on counting papers from before as they did. If it always was this one, past years are counted anew. Check the figures before they go to HMRC.',
  [{ label: 'Go back', style: 'cancel' }, 'It always was', 'From today'],
] as const;

export type Settings = ReturnType<typeof useSettings>;
