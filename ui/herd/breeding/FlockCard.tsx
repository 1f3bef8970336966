import { router } from 'expo-router';
import { StyleSheet } from 'react-native';
import { flockLines } from '@/lib/herd/breeding/breedingOverview';
import type { FlockBreedingSummary } from '@/lib/store/herd/flockBreeding';
import { Card } from '@/ui/kit/Card';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Body, Heading, Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** A tupping group from the rams going in to its lambing. */
export function FlockCard({ flock }: { flock: FlockBreedingSummary }) {
  const { group } = flock;
  const { ewes, rams, lambing, scan } = flockLines(flock);
  return (
    <Card style={styles.card}>
      <Heading>
        {group}
        <Text style={styles.ewes}>{ewes}</Text>
      </Heading>
      {rams && <Body>{rams}</Body>}
      {lambing && <Body style={styles.lambing}>{lambing}</Body>}
      {scan && <Body style={styles.scan}>{scan}</Body>}
      <LinkLine
        title={`Record for ${group} ›`}
        onPress={() => router.push({ pathname: '/new/breeding', params: { species: 'sheep', group } })}
      />
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { gap: 6, paddingBottom: 8 },
  ewes: { fontWeight: '400', fontSize: 14, color: colors.flint },
  lambing: { fontWeight: '700', color: colors.ink },
  scan: { color: colors.flint },
});
