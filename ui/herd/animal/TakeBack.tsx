import { useState } from 'react';
import { choose, isSure, tell } from '@/lib/device/dialogs';
import { openLink } from '@/lib/device/links';
import { takeOffCalf } from '@/lib/herd/breeding/wrongBirth';
import { BCMS_OFFICE_LINE, CTS_ONLINE } from '@/lib/herd/filing/bcms';
import type { Mistakes } from '@/lib/herd/register/animalPage';
import { askedFirst, NOT_SO, takeBackMistake, type StillToDo } from '@/lib/herd/register/byMistake';
import { animalLabel, type AnimalRecord } from '@/lib/store/herd/animals';
import { BigButton } from '@/ui/kit/BigButton';
import { trySave } from '@/ui/trySave';

type Props = { animal: AnimalRecord; what: NonNullable<Mistakes['takesBack']>; onDone: () => void };

/** Takes back what brought an animal where it is, or a calf that never was. */
export function TakeBack({ animal, what, onDone }: Props) {
  const [busy, setBusy] = useState(false); // it may wait for a sync

  const takeBack = async <Result,>(work: () => Promise<Result>) => {
    setBusy(true);
    const done = await trySave(work);
    setBusy(false);
    if (done) onDone();
    return done?.result;
  };
  const takeMoveBack = async () => {
    if (!(await isSure(...askedFirst(animal), 'Take it back'))) return;
    const toDo = await takeBack(() => takeBackMistake(animal));
    if (toDo) await sayWhatToDo(toDo);
  };
  const takeCalfOff = async () => {
    const question = `${animalLabel(animal)} comes off your register, as if it had never been there.`;
    if (await isSure('No such calf?', question, 'Take it off')) await takeBack(() => takeOffCalf(animal));
  };

  const [title, take] =
    what === 'birth' ? ['There’s no such calf', takeCalfOff] : [NOT_SO[animal.status], takeMoveBack];
  return <BigButton title={busy ? 'Taking it back…' : title} variant="ghost" disabled={busy} onPress={take} />;
}

async function sayWhatToDo({ words, register }: StillToDo) {
  if (register !== 'BCMS') return tell(...words);
  const way = await choose(...words, [{ label: 'Later', style: 'cancel' }, 'Ring BCMS', 'Open CTS Online']);
  if (way !== 'Later') await openLink(way === 'Ring BCMS' ? BCMS_OFFICE_LINE : CTS_ONLINE).catch(() => {});
}
