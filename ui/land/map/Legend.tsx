import { StyleSheet, View } from 'react-native';
import type { ColourBy, LegendRow } from '@/lib/land/map/colourings';
import { legendLines, NOTHING_YET } from '@/lib/land/map/mapColours';
import { colors, radius } from '@/ui/theme';
import { Caption } from './Caption';

type Props = { by: ColourBy; rows: readonly LegendRow[] };

/** What the fields' colours mean. Fingers go through it to the map. */
export function Legend({ by, rows }: Props) {
  const { lines, more } = legendLines(by, rows);
  return (
    <View style={styles.legend}>
      {lines.map(({ text, colour }) => (
        <View key={text + colour} style={styles.line}>
          <View style={[styles.swatch, { backgroundColor: colour }]} />
          <Caption style={styles.words}>{text}</Caption>
        </View>
      ))}
      {more && <Caption style={styles.words}>{more}</Caption>}
      {!lines.length && <Caption style={styles.words}>{NOTHING_YET[by]}</Caption>}
    </View>
  );
}

const styles = StyleSheet.create({
  legend: {
    alignSelf: 'flex-start',
    flexDirection: 'row',
    flexWrap: 'wrap',
    columnGap: 14,
    paddingHorizontal: 10,
    paddingVertical: 6,
    backgroundColor: '#111111B3',
    borderRadius: radius.chip,
    pointerEvents: 'none',
  },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  swatch: { width: 14, height: 14, borderRadius: 4 },
  words: { color: colors.milkFixed },
});
