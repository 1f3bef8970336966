import { useState } from 'react';
import { metaOrNone } from '@/lib/store/meta';
import { isReader } from '@/lib/weighing/wand/wands';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Screen } from '@/ui/kit/Screen';
import { useRecords } from '@/ui/useRecords';
import { SetUp } from '@/ui/weighing/wand/SetUp';
import { useNearby } from '@/ui/weighing/wand/useNearby';
import { useWandTest } from '@/ui/weighing/wand/useWandTest';
import { WandCard } from '@/ui/weighing/wand/WandCard';

const wandWorkedAt = () => metaOrNone('wandOkAt');

/** Tries the tag reader, and says how it is paired. */
export default function Wand() {
  const { data: workedAt, loaded, failed } = useRecords(wandWorkedAt);
  const nearby = useNearby();
  const test = useWandTest();
  const [steps, setSteps] = useState(false);
  if (!loaded && !failed) return <Screen>{null}</Screen>; // the card's words would change as it appears
  return (
    <Screen>
      <WandCard test={test} workedAt={workedAt} unpaired={nearby.find(isReader)} />
      <LinkLine
        title={steps ? 'Hide the setup steps' : 'Setting up for the first time ›'}
        open={steps}
        onPress={() => setSteps(!steps)}
      />
      {steps && <SetUp nearby={nearby} />}
    </Screen>
  );
}
