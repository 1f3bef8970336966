import { router } from 'expo-router';
import { todayHere } from '@/lib/base/days';
import { tell } from '@/lib/device/dialogs';
import { addMachineJob } from '@/lib/store/health/machines';
import { BigButton } from '@/ui/kit/BigButton';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import { Screen } from '@/ui/kit/Screen';
import { Hint } from '@/ui/kit/text';
import { useAnswers } from '@/ui/kit/useAnswers';
import { trySave } from '@/ui/trySave';

type Answers = { machine: string; job: string; doneOn: string; nextDue: string | null };

/** Logs what was done on a machine, and when it is to be done again. */
export default function MachineJobScreen() {
  const { answers, picked, typed } = useAnswers<Answers>(() => ({
    machine: '',
    job: '',
    doneOn: todayHere(),
    nextDue: null,
  }));
  const thisYear = Number(todayHere().slice(0, 4));

  const save = async () => {
    const machine = answers.machine.trim();
    const job = answers.job.trim();
    if (!machine || !job) return tell('Two things needed', 'Which machine, and what was done.');
    if (await trySave(() => addMachineJob({ ...answers, machine, job }))) router.back();
  };

  return (
    <Screen>
      <Field label="Machine" placeholder="Marlow 6120" {...typed('machine')} />
      <Field label="What was done" placeholder="Full service & filters" {...typed('job')} />
      <DateField past label="Date done" {...picked('doneOn')} />
      <DateField label="Next due (optional)" years={[thisYear, thisYear + 3]} {...picked('nextDue')} />
      <BigButton title="Save the record" onPress={save} />
      <Hint>
        Put a next-due date on and it appears on Home two weeks out — services, MOTs, insurance, loader
        thorough-examinations.
      </Hint>
    </Screen>
  );
}
