import { StyleSheet, View } from 'react-native';
import { todayIso } from '@/lib/base/days';
import { pastDay } from '@/lib/base/when';
import type { TreatmentRecord } from '@/lib/store/health/treatments';
import { Card } from '@/ui/kit/Card';
import { TagNo } from '@/ui/kit/TagNo';
import { Mono, Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** One entry of the medicine book. The last day of a withdrawal still counts. */
export function TreatmentCard({ given }: { given: TreatmentRecord }) {
  const { product, treatedAt, animalTag, batch, dose, withdrawalEnd } = given;
  const end = pastDay(withdrawalEnd);
  return (
    <Card style={styles.card}>
      <View style={styles.head}>
        <Text style={styles.product}>{product}</Text>
        <Text style={styles.day}>{pastDay(treatedAt)}</Text>
      </View>
      <TagNo tag={animalTag} />
      <Mono>{[`BATCH ${batch}`, dose].filter(Boolean).join(' · ')}</Mono>
      {withdrawalEnd >= todayIso() ? (
        <Text style={[styles.end, styles.running]}>Withdrawal until {end}</Text>
      ) : (
        <Text style={styles.end}>Withdrawal cleared {end}</Text>
      )}
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { gap: 4 },
  head: { flexDirection: 'row', gap: 12 },
  product: { flex: 1, fontWeight: '800', fontSize: 17 },
  day: { fontSize: 15, color: colors.flint },
  end: { marginTop: 2, fontWeight: '700', fontSize: 15, color: colors.pasture },
  running: { color: colors.twine },
});
