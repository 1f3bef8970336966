import { StyleSheet, View } from 'react-native';
import { colors } from '@/ui/theme';
import { cardLook } from './Card';
import { useLargeText, wordWide } from './largeText';
import { Slab, Text } from './text';

type Figure = readonly [label: string, value: string | number, color?: string];

/** Numbers side by side, two to a line, each over what it counts. */
export function Figures({ figures }: { figures: readonly Figure[] }) {
  const large = useLargeText();
  return (
    <View style={styles.grid}>
      {figures.map(([label, value, color]) => (
        <View key={label} style={[styles.tile, wordWide, large && styles.whole]}>
          <Slab style={color ? { color } : undefined}>{value}</Slab>
          <Text style={styles.label}>{label}</Text>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: 12 },
  tile: { ...cardLook, flexBasis: '45%', flexGrow: 1, padding: 16 },
  whole: { flexBasis: '100%' },
  label: { fontSize: 13.5, color: colors.flint },
});
