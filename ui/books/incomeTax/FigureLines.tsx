import { StyleSheet, View } from 'react-native';
import { fmtMoney } from '@/lib/base/format';
import type { TaxLine } from '@/lib/books/incomeTax/taxLines';
import { useLargeText, wordWide } from '@/ui/kit/largeText';
import { Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** Amounts under each other, each beside its words; sums are bold. */
export function FigureLines({ lines }: { lines: readonly TaxLine[] }) {
  const large = useLargeText();
  return (
    <View>
      {lines.map(({ label, amount, strong }, i) => (
        <View key={i} style={styles.line}>
          <Text style={[styles.label, wordWide, large && styles.whole, strong && styles.strong]}>{label}</Text>
          <Text style={[styles.amount, strong && styles.strong]}>{fmtMoney(amount)}</Text>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  // Enlarged amounts that have no room beside their words stand under them.
  line: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    columnGap: 12,
    paddingVertical: 10,
    borderBottomWidth: 1,
    borderBottomColor: colors.rule,
  },
  label: { flex: 1, fontSize: 15.5, color: colors.inkSoft },
  whole: { flexBasis: '100%' },
  amount: { marginLeft: 'auto', fontWeight: '600', fontSize: 15.5 },
  strong: { fontWeight: '800', color: colors.ink },
});
