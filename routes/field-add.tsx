import { router } from 'expo-router';
import { HubRow } from '@/ui/kit/HubRow';
import { Screen } from '@/ui/kit/Screen';

/** The ways to put land on the farm map. */
export default function FieldAdd() {
  return (
    <Screen style={{ gap: 14 }}>
      <HubRow
        icon="import"
        title="Bring in my fields"
        sub="England by SBI · Wales, Scotland and NI from your fields file"
        onPress={() => router.push('/field-import')}
      />
      <HubRow
        icon="pen"
        title="Pick it on the map"
        sub="Tap inside the field, then drag the corners to fit"
        onPress={() => router.push('/field-draw')}
      />
      <HubRow
        icon="barn"
        title="Add a shed, yard or store"
        sub="Sheds, slurry stores, clamps, muck heaps, fuel and chemical stores"
        onPress={() => router.push('/field-draw?kind=building')}
      />
    </Screen>
  );
}
