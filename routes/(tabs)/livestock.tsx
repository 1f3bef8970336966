import { router, useIsFocused, useLocalSearchParams } from 'expo-router';
import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { holdBackButton } from '@/lib/device/backButton';
import { isFocusKey, type FocusKey } from '@/lib/herd/register/focusLists';
import { herdCounts } from '@/lib/store/herd/animals';
import { getFilingManagedByUs } from '@/lib/store/herd/reports';
import { isHerd } from '@/ui/herd/herdLook';
import { HerdBoxes } from '@/ui/herd/overview/HerdBoxes';
import { ImportHerdButton, NoHerdYet } from '@/ui/herd/register/NoHerdYet';
import { RegisterList } from '@/ui/herd/register/RegisterList';
import { NOTHING_SET } from '@/ui/herd/register/registerView';
import { useRegisterView } from '@/ui/herd/register/useRegisterView';
import { Coming } from '@/ui/kit/Coming';
import { Screen } from '@/ui/kit/Screen';
import { useRecords } from '@/ui/useRecords';

type Params = { focus?: string; herd?: string; group?: string };

/** The herds; or, where the address or a filter asks for it, the register's list. */
export default function Livestock() {
  const { focus, herd, group } = useLocalSearchParams<Params>();
  const [view, change] = useRegisterView();
  const [lastGroup, setLastGroup] = useState<string>();
  const [lastList, setLastList] = useState<FocusKey | ''>('');

  // A group in the address is taken over once, so that a filter which the farmer cleared stays cleared.
  if (group !== lastGroup) {
    setLastGroup(group);
    if (group) change(({ filters }) => ({ filters: { ...filters, group } }));
  }

  const list = isFocusKey(focus) ? focus : '';
  // What was picked in one list may not show in the next, and must not be marked from there.
  if (list !== lastList) {
    setLastList(list);
    change(() => ({ picking: false, picked: NOTHING_SET.picked, endedIn: undefined }));
  }

  const back = () => {
    if (list && router.canGoBack()) {
      router.setParams({ focus: undefined });
      return router.back();
    }
    change(({ order, report }) => ({ ...NOTHING_SET, order, report }));
    router.setParams({ focus: undefined, herd: undefined, group: undefined });
  };

  // By itself that button would leave the list standing here, and the next tap on the tab would lead to it.
  const onBack = useEffectEvent(back);
  const taking = useIsFocused() && !!list;
  useEffect(() => (taking ? holdBackButton(() => onBack()) : undefined), [taking]);

  if (!list && !herd && !group && !view.filters.group && !view.text.trim() && !view.picking) return <Herds />;
  return <RegisterList focus={list} herd={isHerd(herd) ? herd : undefined} view={view} change={change} onBack={back} />;
}

const readEmptiness = async () => {
  const [{ cattle, sheep }, agent] = await Promise.all([herdCounts(), getFilingManagedByUs()]);
  return { empty: cattle + sheep === 0, agent };
};

function Herds() {
  const { data, coming } = useRecords(readEmptiness);
  return (
    <Screen title="Livestock">
      <View style={styles.herds}>
        {coming && <Coming when={coming} />}
        <HerdBoxes big />
        {data && !coming && (data.empty ? <NoHerdYet agent={data.agent} /> : <ImportHerdButton />)}
      </View>
    </Screen>
  );
}

const styles = StyleSheet.create({ herds: { gap: 20 } });
