import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import type { GroupEntry } from '@/lib/herd/overview/herdGroups';
import { Card } from '@/ui/kit/Card';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Body, Mono } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** The flock's groups, each with a bar against the largest. */
export function FlockGroups({ groups, total }: { groups: readonly GroupEntry[]; total: number }) {
  const largest = Math.max(1, ...groups.map(({ count }) => count));
  return (
    <Card style={styles.card}>
      {groups.map(({ group, count }) => (
        <View key={group}>
          <View style={styles.line}>
            <Body style={styles.name}>{group}</Body>
            <Mono style={styles.count}>{count}</Mono>
          </View>
          <View style={styles.track}>
            <View style={[styles.bar, { width: count ? `${Math.max(2, (count * 100) / largest)}%` : 0 }]} />
          </View>
        </View>
      ))}
      {!total && <LinkLine title="Put them in from Record ›" onPress={() => router.dismissTo('/record')} />}
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { gap: 14 },
  line: { flexDirection: 'row', alignItems: 'baseline', gap: 10, marginBottom: 6 },
  name: { flex: 1, fontWeight: '700', color: colors.ink },
  count: { fontSize: 16, color: colors.ink },
  track: { height: 12, borderRadius: 6, backgroundColor: colors.well, overflow: 'hidden' },
  bar: { height: 12, borderRadius: 6, backgroundColor: colors.pasture },
});
