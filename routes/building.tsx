import { router, useLocalSearchParams } from 'expo-router';
import { useDeferredValue } from 'react';
import { isSure } from '@/lib/device/dialogs';
import { readBuilding, type BuildingRead } from '@/lib/land/building';
import { deleteField } from '@/lib/store/land/fields';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { HeaderTitle } from '@/ui/kit/HeaderTitle';
import { Screen } from '@/ui/kit/Screen';
import { useSettling } from '@/ui/kit/useSettling';
import { BuildingDetails } from '@/ui/land/building/BuildingDetails';
import { BuildingOverview } from '@/ui/land/building/BuildingOverview';
import { SaveBar } from '@/ui/land/field/SaveBar';
import { useFieldEdits } from '@/ui/land/field/useFieldEdits';
import { NoPlace } from '@/ui/land/NoPlace';
import { trySave } from '@/ui/trySave';
import { useRecords, type Records } from '@/ui/useRecords';

type Props = BuildingRead & Pick<Records<unknown>, 'coming' | 'reload'>;

/** All about one building: what it is, what is in it, and what to watch out for there. */
export default function BuildingScreen() {
  const { id = '' } = useLocalSearchParams<{ id: string }>();
  const records = useRecords(readBuilding, id);
  const { data, coming, reload } = records;
  if (data) return <BuildingPage key={id} {...data} coming={coming} reload={reload} />;
  return <NoPlace what="building" records={records} />;
}

function BuildingPage({ building: stored, buildings, context, coming, reload }: Props) {
  const form = useFieldEdits(stored, reload);
  const { field: building, hazards, changed, edited, saves, save, leave } = form;
  const settling = useSettling([saves, hazards.length, building.buildingType].join());
  const { id, name } = building;
  const moveIn = async () => {
    // Stock can be moved into what is stored as a shed, not into what is only about to be one.
    if (changed.buildingType && !(await save())) return;
    router.push({ pathname: '/field-move', params: { to: id } });
  };
  const remove = async () => {
    if (!(await isSure(`Delete ${name}?`, 'It comes off the map.', 'Delete'))) return;
    if (await trySave(() => deleteField(id))) leave();
  };
  return (
    <Screen style={[{ gap: 18 }, settling]} foot={edited && <SaveBar onSave={save} />}>
      <HeaderTitle>{name}</HeaderTitle>
      <BuildingOverview
        building={useDeferredValue(building)}
        buildings={buildings}
        context={context}
        coming={coming}
        onMoveIn={moveIn}
      />
      <BuildingDetails {...form} />
      <Pair>
        <BigButton
          half
          variant="ghost"
          title="Change outline"
          onPress={() => router.push({ pathname: '/field-draw', params: { id } })}
        />
        <BigButton half variant="ghost" title="Delete" onPress={remove} />
      </Pair>
    </Screen>
  );
}
