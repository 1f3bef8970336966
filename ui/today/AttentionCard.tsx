import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { Card } from '@/ui/kit/Card';
import { Chevron } from '@/ui/kit/Chevron';
import { Control } from '@/ui/kit/Control';
import { IconDisc } from '@/ui/kit/IconDisc';
import { ListCard } from '@/ui/kit/ListCard';
import { Body, Heading, Slab, Text } from '@/ui/kit/text';
import { colors, radius } from '@/ui/theme';
import { AttentionRow } from './AttentionRow';
import { RecordsFault } from './RecordsFault';
import type { useAttention } from './useAttention';

/** How many things need the farmer today, with the most urgent of them. */
export function AttentionCard({ rows, loaded, incomplete, coming }: ReturnType<typeof useAttention>) {
  if (!loaded) return <View style={styles.waiting} />;
  if (!rows.length && !incomplete && coming) return null;
  if (!rows.length)
    return (
      <Card style={styles.clear}>
        {incomplete ? (
          <RecordsFault />
        ) : (
          <>
            <IconDisc name="farm" size={44} />
            <View style={styles.words}>
              <Heading>Nothing needs you today.</Heading>
              <Body style={styles.quiet}>Deadlines and withdrawals are being watched. Go farm.</Body>
            </View>
          </>
        )}
      </Card>
    );
  const count = rows.length;
  const soFar = coming ? ', so far' : '';
  return (
    <ListCard>
      <Control
        label={`${count} ${count === 1 ? 'thing needs' : 'things need'} you today${soFar}. See them all.`}
        onPress={() => router.push('/attention')}
        style={styles.bar}
      >
        <View aria-hidden style={styles.count}>
          <Slab style={styles.number}>{count}</Slab>
        </View>
        <View aria-hidden style={styles.words}>
          <Heading style={styles.onDark}>{(count === 1 ? 'Needs you today' : 'Need you today') + soFar}</Heading>
          <Text style={styles.sub}>{count > 3 ? `See all ${count}` : 'Tap one to sort it'}</Text>
        </View>
        <Chevron color={colors.flintD} />
      </Control>
      {rows.slice(0, 3).map((row, i) => (
        <AttentionRow key={i} row={row} />
      ))}
      {incomplete && <RecordsFault style={styles.fault} />}
    </ListCard>
  );
}

const styles = StyleSheet.create({
  waiting: { height: 290 }, // as with three rows: few farms have less to see to
  clear: { flexDirection: 'row', alignItems: 'center', gap: 14 },
  words: { flex: 1 },
  quiet: { marginTop: 2, fontSize: 15, lineHeight: 21, color: colors.flint },
  bar: { flexDirection: 'row', alignItems: 'center', gap: 14, padding: 14, backgroundColor: colors.black },
  count: {
    minWidth: 56,
    minHeight: 56,
    paddingHorizontal: 8,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.twineFixed,
    borderRadius: radius.control,
  },
  number: { color: colors.onTwine },
  onDark: { fontSize: 18, color: colors.milkFixed },
  sub: { marginTop: 2, fontSize: 14, color: colors.flintD },
  fault: { padding: 16 },
});
