import type { ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { colors } from '@/ui/theme';
import { Card } from './Card';
import { wordWide } from './largeText';
import { Body } from './text';

type Row = readonly [label: string, value: ReactNode];

/** What will be saved, a row an answer. Rows without a value are left out. */
export function Summary({ rows }: { rows: readonly Row[] }) {
  const { fontScale } = useWindowDimensions();
  const given = rows.filter(([, value]) => value != null && value !== '' && value !== false);
  return (
    <Card style={styles.card}>
      {given.map(([label, value], i) => (
        <View key={i} style={[styles.row, i > 0 && styles.ruled]}>
          <Body style={[styles.label, wordWide, { width: 120 * fontScale }]}>{label}</Body>
          <View style={[styles.value, wordWide, { flexBasis: 100 * fontScale }]}>
            {typeof value === 'object' ? value : <Body style={styles.words}>{value}</Body>}
          </View>
        </View>
      ))}
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { paddingVertical: 0, paddingHorizontal: 16 },
  // Enlarged words that don't fit beside each other stand under each other.
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-start', columnGap: 10, paddingVertical: 12 },
  ruled: { borderTopWidth: 1, borderTopColor: colors.track },
  label: { color: colors.flint },
  value: { flexGrow: 1, flexShrink: 1 },
  words: { fontWeight: '700', color: colors.ink },
});
