import { router } from 'expo-router';
import { todayHere } from '@/lib/base/days';
import { tell } from '@/lib/device/dialogs';
import { cattleHere, fileSaved, newMovement, saveMovement, type Moved } from '@/lib/herd/movement/movement';
import { sheepHere } from '@/lib/herd/movement/sheepMovement';
import { getFarmAssured } from '@/lib/store/health/assurance';
import { goneLately } from '@/lib/store/herd/animals';
import { currentStandstill } from '@/lib/store/herd/deadlines';
import { movementSteps } from '@/ui/herd/movement/movementSteps';
import { Steps } from '@/ui/kit/Steps';
import { useAnswers } from '@/ui/kit/useAnswers';
import { useRecords } from '@/ui/useRecords';

/** Stock that moves off the holding or onto it. */
export default function Movement() {
  const form = useAnswers(() => newMovement(todayHere()));
  const cattle = useRecords(cattleHere);
  const sheep = useRecords(sheepHere);
  const { data: standstill } = useRecords(currentStandstill, form.answers.date);
  const { data: gone } = useRecords(goneLately);
  const { data: farmAssured = false } = useRecords(getFarmAssured);

  // Another phone may have told meanwhile what became of them.
  const anyoneGoes = async () => {
    const { species, direction, going } = form.answers;
    const leaving = new Set(going.map(({ id }) => id));
    if (species === 'sheep' || direction === 'on' || cattle.data?.some(({ id }) => leaving.has(id))) return true;
    await tell('Which cattle are going?', 'Pick the animals.');
    return false;
  };

  const fileThem = async (moved: Moved) => {
    const [title, message] = await fileSaved(form.answers, moved);
    await tell(title, message, 'Done');
    router.back();
  };

  return (
    <Steps
      steps={movementSteps({ ...form, cattle, sheep, standstill, farmAssured, gone })}
      confirm={anyoneGoes}
      onSave={() => saveMovement(form.answers)}
      onSaved={fileThem}
    />
  );
}
