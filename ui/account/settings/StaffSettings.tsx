import { router } from 'expo-router';
import { useState } from 'react';
import { savePayday } from '@/lib/account/settings/saveSettings';
import { Field } from '@/ui/kit/Field';
import { HubRow } from '@/ui/kit/HubRow';
import { trySave } from '@/ui/trySave';

/** The pay day, which is stored as it is typed, and the way to work for another farm. */
export function StaffSettings({ payday }: { payday: number }) {
  const [typed, type] = useState<string>();
  const change = (text: string) => {
    type(text);
    void trySave(() => savePayday(text));
  };
  return (
    <>
      <Field
        label="Pay day (day of the month)"
        placeholder="28"
        keyboardType="number-pad"
        value={typed ?? (payday ? String(payday) : '')}
        onChangeText={change}
      />
      <HubRow
        icon="cap"
        title="Work on someone else's farm?"
        sub="Put your hours in with their code"
        onPress={() => router.push('/join-worker')}
      />
    </>
  );
}
