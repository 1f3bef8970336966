import { useLocalSearchParams } from 'expo-router';
import { useEffect } from 'react';
import { todayHere } from '@/lib/base/days';
import { tell } from '@/lib/device/dialogs';
import { doseAgain, newTreatment, saveTreatment, whatTreatmentLacks } from '@/lib/health/treatment';
import { animalsHere } from '@/lib/store/herd/animals';
import { listFlock } from '@/lib/store/herd/flock';
import { getDairy } from '@/lib/store/money/dairy';
import { treatmentSteps } from '@/ui/health/treatmentSteps';
import { useLookUp } from '@/ui/health/useLookUp';
import { Steps } from '@/ui/kit/Steps';
import { useAnswers } from '@/ui/kit/useAnswers';
import { useRecords } from '@/ui/useRecords';

/** What is known before the form opens; the withdrawal is the meat's, in days. `again` is the day that a dose is due again. */
type Given = Partial<Record<'product' | 'batch' | 'withdrawal' | 'date' | 'again' | 'stock', string>>;

/** A medicine that was given to animals, for the medicine book. */
export default function Treatment() {
  const { product = '', batch, withdrawal, date, again: redoseOn, stock = '' } = useLocalSearchParams<Given>();
  const form = useAnswers(() => newTreatment(date ?? todayHere(), product, batch, withdrawal));
  const { answer } = form;
  useEffect(() => {
    // Where they can't be read, they are picked by hand.
    if (redoseOn) doseAgain({ product, redoseOn, stock }).then(answer, () => {});
  }, [product, redoseOn, stock, answer]);
  const lookUp = useLookUp(form);
  const herd = useRecords(animalsHere);
  const { data: groups = [] } = useRecords(listFlock);
  const { data: isDairy = false } = useRecords(getDairy);

  const isWhole = async () => {
    const missing = whatTreatmentLacks(form.answers, isDairy);
    if (missing) await tell(...missing);
    return !missing;
  };
  return (
    <Steps
      steps={treatmentSteps({ ...form, ...lookUp, herd, groups, isDairy })}
      confirm={isWhole}
      onSave={() => saveTreatment(form.answers, isDairy)}
      saveTitle="Save — into the medicine book"
      startAt={redoseOn ? 1 : 0}
    />
  );
}
