import { useEffect, useEffectEvent, useState } from 'react';
import { onSignal } from '@/lib/device/network';
import {
  asking,
  askSheet,
  isUnasked,
  named,
  shown,
  withBottle,
  withSheet,
  type Medicine,
} from '@/lib/health/medicineInHand';
import { scanBottle } from '@/lib/health/medicineLookUp';
import type { TreatmentAnswers } from '@/lib/health/treatment';
import type { Form } from '@/ui/kit/useAnswers';

/** Fills a medicine in from its bottle's label and from the official list. */
export function useLookUp({ answers: { medicine }, answer }: Form<TreatmentAnswers>) {
  const [reading, setReading] = useState(false);
  const change = (work: (now: Medicine) => Medicine) => answer((now) => ({ medicine: work(now.medicine) }));

  const lookUp = async (about = medicine) => {
    change((now) => named(now));
    if (!isUnasked(about)) return;
    change((now) => asking(now, about));
    const sheet = await askSheet(about);
    change((now) => withSheet(now, about, sheet));
  };

  const photographBottle = async (camera = true) => {
    setReading(true);
    const scan = await scanBottle(medicine.species, camera).finally(() => setReading(false));
    if (scan) change((now) => withBottle(now, medicine, scan));
  };

  const askAgain = useEffectEvent(() => shown(medicine).error && void lookUp());
  useEffect(() => onSignal(() => askAgain()), []);

  return { reading, change, lookUp, photographBottle };
}

export type LookUp = ReturnType<typeof useLookUp>;
