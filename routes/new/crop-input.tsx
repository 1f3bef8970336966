import { router, useLocalSearchParams } from 'expo-router';
import { useEffect, useState } from 'react';
import { todayHere } from '@/lib/base/days';
import { isSure } from '@/lib/device/dialogs';
import { answersOf, changeInput, INPUT_GONE, newInput, saveInput, type InputAnswers } from '@/lib/land/crops/inputForm';
import { deleteCropInput, getCropInput } from '@/lib/store/land/cropInputs';
import { Empty } from '@/ui/kit/Empty';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Loaded } from '@/ui/kit/Loaded';
import { Screen } from '@/ui/kit/Screen';
import { Steps } from '@/ui/kit/Steps';
import { useAnswers } from '@/ui/kit/useAnswers';
import { inputSteps } from '@/ui/land/crops/inputSteps';
import { trySave } from '@/ui/trySave';
import { useRecords } from '@/ui/useRecords';

/** A seed, fertiliser or spray that the farm bought, or one to check that was read off a bill. */
export default function CropInputScreen() {
  const { kind, edit } = useLocalSearchParams<{ kind?: string; edit?: string }>();
  return edit ? <KeptInput key={edit} inputId={edit} /> : <Wizard start={newInput(todayHere(), kind)} />;
}

function KeptInput({ inputId }: { inputId: string }) {
  const input = useRecords(getCropInput, inputId);
  const [first, keep] = useState(input.data);
  if (!first && input.data) keep(input.data);
  if (first) return <Wizard start={answersOf(first, todayHere())} inputId={inputId} fromBill={first.confirmed === 0} />;
  return (
    <Screen>
      <Loaded records={input}>{() => <Empty icon="wheat">{INPUT_GONE.join('. ')}</Empty>}</Loaded>
    </Screen>
  );
}

type Props = { start: InputAnswers; inputId?: string; fromBill?: boolean };

function Wizard({ start, inputId, fromBill = false }: Props) {
  const [was] = useState(start);
  const [removed, setRemoved] = useState(false);
  const form = useAnswers(was);
  const { answers } = form;

  // Once the wizard has been drawn as ended, and so takes Back no more as a step back.
  useEffect(() => {
    if (removed) router.back();
  }, [removed]);

  const remove = async () => {
    const what = answers.product.trim() || 'this';
    if (!(await isSure(`Take ${what} off the record?`, 'It comes off every phone on the farm.', 'Take it off'))) return;
    if (await trySave(() => deleteCropInput(inputId!))) setRemoved(true);
  };

  return (
    <Steps
      steps={inputSteps({
        ...form,
        isNew: !inputId,
        fromBill,
        under: inputId && <LinkLine title="Take it off the record" warns onPress={remove} />,
      })}
      saving={removed}
      startAt={inputId ? 4 : was.kind ? 1 : 0}
      onSave={(): Promise<unknown> => (inputId ? changeInput(inputId, was, answers) : saveInput(answers))}
      saveTitle={inputId ? 'Save the change' : 'Save — into the record'}
    />
  );
}
