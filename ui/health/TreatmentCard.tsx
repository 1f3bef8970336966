import { StyleSheet, View } from 'react-native';
import { todayIso } from '@/lib/base/days';
import { pastDay } from '@/lib/base/when';
import type { TreatmentRecord } from '@/lib/store/health/treatments';
import { Card } from '@/ui/kit/Card';
import { useLargeText, wordWide } from '@/ui/kit/largeText';
import { TagNo } from '@/ui/kit/TagNo';
import { Mono, Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** One entry of the medicine book. The last day of a withdrawal still counts. */
export function TreatmentCard({ given }: { given: TreatmentRecord }) {
  const { product, treatedAt, animalTag, batch, dose, withdrawalEnd } = given;
  const end = pastDay(withdrawalEnd);
  const large = useLargeText();
  return (
    <Card style={styles.card}>
      <View style={!large && styles.head}>
        <View style={[!large && styles.words, wordWide]}>
          <Text style={styles.product}>{product}</Text>
        </View>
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
  head: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 12 },
  words: { flex: 1 },
  product: { fontWeight: '800', fontSize: 17 },
  day: { fontSize: 15, color: colors.flint },
  end: { marginTop: 2, fontWeight: '700', fontSize: 15, color: colors.pasture },
  running: { color: colors.twine },
});
