import { Stack, useLocalSearchParams } from 'expo-router';
import type { ReactNode } from 'react';
import { HEALTH_TITLES, isHealthKey } from '@/lib/herd/healthLists';
import { groupTitle } from '@/lib/herd/herdGroups';
import { readHerd, type HerdView } from '@/lib/herd/readHerd';
import type { Herd as HerdName } from '@/lib/store/kinds';
import { GroupList } from '@/ui/herd/GroupList';
import { GroupTiles } from '@/ui/herd/GroupTiles';
import { HealthList } from '@/ui/herd/HealthList';
import { HealthOverview } from '@/ui/herd/HealthOverview';
import { HerdHub } from '@/ui/herd/HerdHub';
import { HERD_LOOK } from '@/ui/herd/herdLook';
import { Loaded } from '@/ui/kit/Loaded';
import { Screen } from '@/ui/kit/Screen';
import { useRecords } from '@/ui/useRecords';

type Params = { type?: string; view?: string; group?: string; list?: string };

/** One herd: as a whole, by its groups, or by what needs the farmer soon. */
export default function Herd() {
  const { type, view, group, list } = useLocalSearchParams<Params>();
  const herd = type === 'dairy' || type === 'sheep' ? type : 'beef';
  const records = useRecords(readHerd, herd);
  const { label } = HERD_LOOK[herd];

  if (view === 'groups' && group)
    return (
      <>
        <Stack.Screen options={{ title: `${label} · ${groupTitle(group)}` }} />
        <GroupList key={group} herd={herd} group={group} records={records} />
      </>
    );
  if (view === 'health' && isHealthKey(list))
    return (
      <>
        <Stack.Screen options={{ title: `${label} · ${HEALTH_TITLES[list]}` }} />
        <HealthList herd={herd} list={list} records={records} />
      </>
    );
  const [part, draw] = PAGES[view === 'groups' || view === 'health' ? view : 'hub'];
  return (
    <Screen>
      <Stack.Screen options={{ title: label + part }} />
      <Loaded records={records}>{(data) => draw(herd, data)}</Loaded>
    </Screen>
  );
}

/** The pages of a herd, each with what the title says of it after the herd's name. */
const PAGES: Record<'hub' | 'groups' | 'health', [part: string, draw: (herd: HerdName, data: HerdView) => ReactNode]> =
  {
    hub: ['', (herd, data) => <HerdHub herd={herd} view={data} />],
    groups: [' · Groups', (herd, { groups }) => <GroupTiles herd={herd} groups={groups} />],
    health: [' · Health', (herd, { health }) => <HealthOverview herd={herd} health={health} />],
  };
