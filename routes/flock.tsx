import { StyleSheet, View } from 'react-native';
import { readFlock } from '@/lib/herd/overview/flockPage';
import { withdrawalLine } from '@/lib/herd/overview/healthLists';
import { FlockGroups } from '@/ui/herd/overview/FlockGroups';
import { ListScreen } from '@/ui/kit/ListScreen';
import { Row } from '@/ui/kit/Row';
import { TagNo } from '@/ui/kit/TagNo';
import { Body, Heading, Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { useRecords } from '@/ui/useRecords';

/** All the sheep, counted and tagged, and those that may not be slaughtered yet. */
export default function Flock() {
  const records = useRecords(readFlock);
  const { data, coming } = records;
  const known = data && (data.total > 0 || !coming) ? data : null;
  return (
    <ListScreen
      card
      records={{ ...records, data: data?.withdrawals }}
      header={
        known && (
          <View style={styles.head}>
            <Body style={styles.grey}>{`${known.total} sheep on the farm.`}</Body>
            <FlockGroups groups={known.groups} total={known.total} />
            <Heading>
              {['In withdrawal', ...(known.withdrawals.length ? [known.withdrawals.length] : [])].join(' — ')}
            </Heading>
          </View>
        )
      }
      empty={<Body style={styles.grey}>Nothing in withdrawal.</Body>}
    >
      {(one) => (
        <Row
          title={
            <View style={styles.line}>
              <TagNo tag={one.animalTag} />
              <Text style={styles.left}>{withdrawalLine(one)}</Text>
            </View>
          }
        />
      )}
    </ListScreen>
  );
}

const styles = StyleSheet.create({
  head: { gap: 14, marginBottom: 14 },
  grey: { color: colors.flint },
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: 12 },
  left: { marginLeft: 'auto', fontWeight: '700', color: colors.flint },
});
