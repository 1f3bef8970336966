import { router } from 'expo-router';
import { todayHere } from '@/lib/base/days';
import { tell } from '@/lib/device/dialogs';
import { cattleToGo, fileSaved, newMovement, saveMovement, type Moved } from '@/lib/herd/movement/movement';
import { readDoubtful } from '@/lib/herd/movement/movementArrivals';
import { sheepHere } from '@/lib/herd/movement/sheepMovement';
import { leftSince } from '@/lib/herd/tags/leftSince';
import { isDayToLeave, isRightDay } from '@/lib/herd/tags/rightDay';
import { getFarmAssured } from '@/lib/store/health/assurance';
import { currentStandstill } from '@/lib/store/herd/deadlines';
import { movementSteps } from '@/ui/herd/movement/movementSteps';
import { useOthersHeard } from '@/ui/herd/movement/useOthersHeard';
import { Steps } from '@/ui/kit/Steps';
import { useAnswers } from '@/ui/kit/useAnswers';
import { useRecords } from '@/ui/useRecords';

/** Stock that moves off the holding or onto it. */
export default function Movement() {
  const form = useAnswers(() => newMovement(todayHere()));
  const others = useOthersHeard();
  const cattle = useRecords(cattleToGo);
  const sheep = useRecords(sheepHere);
  const { data: standstill } = useRecords(currentStandstill, form.answers.date);
  const { data: doubtful } = useRecords(readDoubtful);
  const { data: farmAssured = false } = useRecords(getFarmAssured);

  const areSure = async () => {
    const { answers, answer } = form;
    const picked = answers.species === 'sheep' ? 'tagged' : 'going';
    const leaving = answers[picked]; // none where stock comes on
    const left = await leftSince(leaving);
    if (left.length) {
      answer({ [picked]: leaving.filter((animal) => !left.includes(animal)) });
      return false;
    }
    return (await isRightDay(leaving, answers.date)) && isDayToLeave(leaving, answers.date);
  };

  const fileThem = async (moved: Moved) => {
    const [title, message] = await fileSaved(form.answers, moved);
    await tell(title, message, 'Done');
    router.back();
  };

  return (
    <Steps
      steps={movementSteps({ ...form, cattle, sheep, standstill, farmAssured, doubtful, others })}
      confirm={areSure}
      onSave={() => saveMovement(form.answers)}
      onSaved={fileThem}
    />
  );
}
