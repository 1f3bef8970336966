import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { choose, isSure, tell } from '@/lib/device/dialogs';
import { openLink } from '@/lib/device/links';
import { BCMS_OFFICE_LINE, CTS_ONLINE } from '@/lib/herd/filing/bcms';
import { askedFirst, takeBackMistake, type StillToDo } from '@/lib/herd/register/byMistake';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Body } from '@/ui/kit/text';
import { trySave } from '@/ui/trySave';

/** Takes back the death or departure of an animal that is off the farm. */
export function MistakeCard({ animal }: { animal: AnimalRecord }) {
  const [busy, setBusy] = useState(false); // where we file for the farm it waits for a sync

  const takeItBack = async () => {
    if (!(await isSure(...askedFirst(animal), 'Take it back'))) return;
    setBusy(true);
    const done = await trySave(() => takeBackMistake(animal));
    setBusy(false);
    if (done?.result) await sayWhatToDo(done.result);
  };

  return (
    <Card style={styles.card}>
      <Body>
        {animal.status === 'dead' ? 'Recorded as dead, and it isn’t?' : 'Recorded as moved off, and it never left?'}
      </Body>
      <BigButton
        title={busy ? 'Taking it back…' : 'Recorded by mistake'}
        variant="ghost"
        disabled={busy}
        onPress={takeItBack}
      />
    </Card>
  );
}

async function sayWhatToDo({ words, register }: StillToDo) {
  if (register !== 'BCMS') return tell(...words);
  const way = await choose(...words, [{ label: 'Later', style: 'cancel' }, 'Ring BCMS', 'Open CTS Online']);
  if (way !== 'Later') await openLink(way === 'Ring BCMS' ? BCMS_OFFICE_LINE : CTS_ONLINE).catch(() => {});
}

const styles = StyleSheet.create({
  card: { gap: 10 },
});
