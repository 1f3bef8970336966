import { useLocalSearchParams } from 'expo-router';
import { todayHere } from '@/lib/base/days';
import { tell } from '@/lib/device/dialogs';
import {
  breedingRecords,
  newBreeding,
  pickedCows,
  readBreedingStock,
  speciesOf,
  type BreedingStart,
  type BreedingStock,
} from '@/lib/herd/breeding/breedingForm';
import { recordBreeding } from '@/lib/store/herd/breeding';
import { cattleBreedingSteps } from '@/ui/herd/breeding/cattleBreedingSteps';
import { sheepBreedingSteps } from '@/ui/herd/breeding/sheepBreedingSteps';
import { SPECIES } from '@/ui/herd/herdLook';
import { Choice } from '@/ui/kit/Choice';
import { Missing } from '@/ui/kit/Loaded';
import { Screen } from '@/ui/kit/Screen';
import { Steps, type WizardStep } from '@/ui/kit/Steps';
import { useAnswers } from '@/ui/kit/useAnswers';
import { useRecords } from '@/ui/useRecords';

/** What happened between a cow and a bull, or between a lot of ewes and the rams. */
export default function Breeding() {
  const { animal = '' } = useLocalSearchParams<{ animal?: string }>();
  const stock = useRecords(readBreedingStock, animal);
  if (stock.data) return <BreedingForm stock={stock.data} />;
  return (
    <Screen>
      <Missing {...stock} />
    </Screen>
  );
}

function BreedingForm({ stock }: { stock: BreedingStock }) {
  const start = useLocalSearchParams<BreedingStart>();
  const form = useAnswers(() => newBreeding(start, todayHere()));
  const { answers, answer } = form;
  const species = speciesOf(answers, stock);

  const which: WizardStep = {
    key: 'species',
    title: 'Cattle or sheep?',
    body: (
      <Choice
        options={SPECIES}
        value={species}
        onChange={(next) => answer({ species: next, sire: '', sireName: '' })}
      />
    ),
  };
  // She may be no cow of the farm's, or have left it since she was picked.
  const hasCows = async () => {
    if (species === 'sheep' || pickedCows(answers, stock).length) return true;
    await tell('Which cows?', 'Pick the cows it was.');
    return false;
  };
  const steps = species === 'cattle' ? cattleBreedingSteps({ ...form, stock }) : sheepBreedingSteps({ ...form, stock });
  return (
    <Steps
      steps={!start.species && stock.has.cattle && stock.has.sheep ? [which, ...steps] : steps}
      confirm={hasCows}
      onSave={() => recordBreeding(breedingRecords(answers, stock))}
      saveTitle="Save"
    />
  );
}
