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

/** Takes back what brought an animal where it is: its death, departure or arrival. */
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
      <Body>{WHAT[animal.status]}</Body>
      <BigButton
        title={busy ? 'Taking it back…' : 'Recorded by mistake'}
        variant="ghost"
        disabled={busy}
        onPress={takeItBack}
      />
    </Card>
  );
}

const WHAT = {
  dead: 'Recorded as dead, and it isn’t?',
  moved_off: 'Recorded as moved off, and it never left?',
  on_farm: 'Recorded as moved on, and it never came?',
};

async function sayWhatToDo({ words, register }: StillToDo) {
  if (register !== 'BCMS') return tell(...words);
  const way = await choose(...words, [{ label: 'Later', style: 'cancel' }, 'Ring BCMS', 'Open CTS Online']);
  if (way !== 'Later') await openLink(way === 'Ring BCMS' ? BCMS_OFFICE_LINE : CTS_ONLINE).catch(() => {});
}

const styles = StyleSheet.create({
  card: { gap: 10 },
});
