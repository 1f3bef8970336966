import { router, Stack, useLocalSearchParams } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { readBreeding, type CowRow } from '@/lib/herd/breeding/breedingOverview';
import { FlockCard } from '@/ui/herd/breeding/FlockCard';
import { isHerd, openAnimal } from '@/ui/herd/herdLook';
import { BigButton } from '@/ui/kit/BigButton';
import { Coming } from '@/ui/kit/Coming';
import { Empty } from '@/ui/kit/Empty';
import { Figures } from '@/ui/kit/Figures';
import { RowsBox } from '@/ui/kit/ListBox';
import { ListCard } from '@/ui/kit/ListCard';
import { Loaded } from '@/ui/kit/Loaded';
import { NoRows } from '@/ui/kit/NoRows';
import { Row } from '@/ui/kit/Row';
import { Screen } from '@/ui/kit/Screen';
import { TagNo } from '@/ui/kit/TagNo';
import { Heading } from '@/ui/kit/text';
import { useRecords, type Records } from '@/ui/useRecords';

/** What a herd's or the whole farm's breeding records ask for next. */
export default function BreedingScreen() {
  const { herd } = useLocalSearchParams<{ herd?: string }>();
  const scope = isHerd(herd) ? herd : 'farm';
  const records = useRecords(readBreeding, scope);
  const species = { sheep: 'sheep', dairy: 'cattle', beef: 'cattle', farm: '' }[scope];

  return (
    <Screen style={styles.page}>
      <Stack.Screen options={{ title: scope === 'farm' ? 'Breeding records' : `Breeding records · ${scope}` }} />
      <BigButton
        title="Record breeding"
        onPress={() => router.push({ pathname: '/new/breeding', params: { species } })}
      />
      <Loaded records={records}>
        {(data) => (
          <>
            {scope !== 'sheep' && <Cattle records={records} {...data} />}
            {scope === 'sheep' && !data.flocks.length && (
              <NoRows records={records}>
                <Empty icon="sheep">Record when the rams go in and Tavrel works out when lambing starts.</Empty>
              </NoRows>
            )}
            {scope === 'farm' && data.flocks.length > 0 && <Heading style={styles.heading}>Sheep</Heading>}
            {species !== 'cattle' && data.flocks.map((flock) => <FlockCard key={flock.group} flock={flock} />)}
          </>
        )}
      </Loaded>
    </Screen>
  );
}

type CattleProps = Awaited<ReturnType<typeof readBreeding>> & { records: Records<unknown> };

const Cattle = ({ cows, figures, lists, records }: CattleProps) => (
  <>
    {/* Until all records are here, a cow may only seem to be unserved. */}
    {records.coming && lists.length > 0 && <Coming when={records.coming} />}
    {figures.length > 0 && (
      <>
        <Heading style={styles.heading}>How breeding's going</Heading>
        <Figures figures={figures} />
      </>
    )}
    {!lists.length && (
      <NoRows records={records}>
        <Empty icon="calendar">{cows ? NOTHING_TO_DO : 'No cows or heifers old enough yet.'}</Empty>
      </NoRows>
    )}
    {lists.map(({ key, title, rows }) => (
      <View key={key} style={styles.list}>
        <Heading style={styles.heading}>{title}</Heading>
        {rows.length > MANY ? <RowsBox rows={rows}>{cowRow}</RowsBox> : <ListCard>{rows.map(cowRow)}</ListCard>}
      </View>
    ))}
  </>
);

/** More rows than this would keep a phone busy drawing them all, and push the next list far down. */
const MANY = 30;

const cowRow = ({ id, tag, text, urgent }: CowRow) => (
  <Row
    key={id}
    title={<TagNo tag={tag} />}
    {...(urgent ? { warning: text } : { sub: text })}
    chevron
    onPress={() => openAnimal(id)}
  />
);

const NOTHING_TO_DO = 'Nothing to do yet. Record a service or a scan and the due dates come from it.';

const styles = StyleSheet.create({
  page: { gap: 12 },
  heading: { marginTop: 10 },
  list: { gap: 12 },
});
