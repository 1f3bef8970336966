import { Stack, useLocalSearchParams } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { healthCount } from '@/lib/herd/overview/health';
import { HEALTH_TITLES, isHealthKey } from '@/lib/herd/overview/healthLists';
import { groupTitle } from '@/lib/herd/overview/herdGroups';
import { readHerd, type HerdView } from '@/lib/herd/overview/readHerd';
import type { Herd as HerdName } from '@/lib/store/herd/kinds';
import { HERD_LOOK, isHerd } from '@/ui/herd/herdLook';
import { GroupList } from '@/ui/herd/overview/GroupList';
import { GroupTiles } from '@/ui/herd/overview/GroupTiles';
import { HealthList } from '@/ui/herd/overview/HealthList';
import { HealthOverview } from '@/ui/herd/overview/HealthOverview';
import { HerdHub } from '@/ui/herd/overview/HerdHub';
import { Coming } from '@/ui/kit/Coming';
import { Loaded } from '@/ui/kit/Loaded';
import { Screen } from '@/ui/kit/Screen';
import { useRecords } from '@/ui/useRecords';

type Params = { type?: string; view?: string; group?: string; list?: string };

/** One herd: as a whole, by its groups, or by what needs the farmer soon. */
export default function Herd() {
  const { type, view, group, list } = useLocalSearchParams<Params>();
  const herd = isHerd(type) ? type : 'beef';
  const records = useRecords(readHerd, herd);

  if (view === 'groups' && group)
    return (
      <>
        <Title herd={herd} part={groupTitle(group)} />
        <GroupList key={group} herd={herd} group={group} records={records} />
      </>
    );
  if (view === 'health' && isHealthKey(list))
    return (
      <>
        <Title herd={herd} part={HEALTH_TITLES[list]} />
        <HealthList herd={herd} list={list} records={records} />
      </>
    );
  return (
    <Screen>
      <Title herd={herd} part={view === 'groups' ? 'Groups' : view === 'health' ? 'Health' : null} />
      <Loaded records={records}>
        {(data) => {
          const hasAny = (view === 'health' ? healthCount(herd, data.health) : data.total) > 0;
          return (
            <View style={styles.herd}>
              {records.coming && <Coming when={records.coming} />}
              {(hasAny || !records.coming) && <Overview herd={herd} view={view} data={data} />}
            </View>
          );
        }}
      </Loaded>
    </Screen>
  );
}

function Overview({ herd, view, data }: { herd: HerdName; view?: string; data: HerdView }) {
  if (view === 'groups') return <GroupTiles herd={herd} groups={data.groups} />;
  if (view === 'health') return <HealthOverview herd={herd} health={data.health} />;
  return <HerdHub herd={herd} view={data} />;
}

const Title = ({ herd, part }: { herd: HerdName; part: string | null }) => (
  <Stack.Screen options={{ title: [HERD_LOOK[herd].label, part].filter(Boolean).join(' · ') }} />
);

const styles = StyleSheet.create({ herd: { gap: 12 } });
