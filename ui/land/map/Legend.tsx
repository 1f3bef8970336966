import { StyleSheet, View, type TextStyle } from 'react-native';
import type { ColourBy, LegendRow } from '@/lib/land/map/colourings';
import { legendLines, NOTHING_YET } from '@/lib/land/map/mapColours';
import { Small } from '@/ui/kit/text';
import { colors, radius } from '@/ui/theme';

type Props = { by: ColourBy; rows: readonly LegendRow[] };

/** What the fields' colours mean. Fingers go through it to the map. */
export function Legend({ by, rows }: Props) {
  const { lines, more } = legendLines(by, rows);
  return (
    <View style={styles.legend}>
      {lines.map(({ text, colour }) => (
        <View key={text + colour} style={styles.line}>
          <View style={[styles.swatch, { backgroundColor: colour }]} />
          <Words>{text}</Words>
        </View>
      ))}
      {more && <Words>{more}</Words>}
      {!lines.length && <Words>{NOTHING_YET[by]}</Words>}
    </View>
  );
}

/** Enlarged, they would cover the map that they explain. */
const Words = ({ children }: { children: string }) => (
  <Small maxFontSizeMultiplier={1.3} style={styles.words}>
    {children}
  </Small>
);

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
  // A browser can't cap it, so there they stay as they are.
  words: {
    flexShrink: 1,
    fontSize: 13,
    lineHeight: 20,
    color: colors.milkFixed,
    textSizeAdjust: '100%',
  } as TextStyle,
});
