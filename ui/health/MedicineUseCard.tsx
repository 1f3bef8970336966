import { StyleSheet } from 'react-native';
import { fmtCount } from '@/lib/base/format';
import { fmtTotals } from '@/lib/store/health/doses';
import { setAntibiotic, type MedicineUse } from '@/lib/store/health/medicines';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { chosen } from '@/ui/kit/chosen';
import { Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { trySave } from '@/ui/trySave';

/** What was used of a product, and whether it is an antibiotic. */
export function MedicineUseCard({ use }: { use: MedicineUse }) {
  const { product, treatments, totals, uncounted, antibiotic } = use;
  const mark = (is: boolean) => () => trySave(() => setAntibiotic(product, is));
  return (
    <Card style={styles.card}>
      <Text style={styles.product}>{product}</Text>
      <Text>{[fmtCount(treatments, 'treatment'), fmtTotals(totals)].filter(Boolean).join(' · ')}</Text>
      {uncounted > 0 && <Text style={styles.uncounted}>{uncounted} with no amount we could add up</Text>}
      <Pair>
        <BigButton
          half
          variant={antibiotic ? 'primary' : 'ghost'}
          title={antibiotic ? '✓ Antibiotic' : 'Antibiotic'}
          onPress={mark(true)}
          {...chosen(antibiotic === true)}
        />
        <BigButton
          half
          variant="ghost"
          title={antibiotic === false ? '✓ Not an antibiotic' : 'Not an antibiotic'}
          onPress={mark(false)}
          style={antibiotic === false && styles.shaded}
          {...chosen(antibiotic === false)}
        />
      </Pair>
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { gap: 8 },
  product: { fontWeight: '800', fontSize: 17 },
  uncounted: { fontWeight: '700', color: colors.twine },
  shaded: { backgroundColor: colors.lime },
});
