import { ActivityIndicator, StyleSheet, View, type TextStyle } from 'react-native';
import { cardLook } from '@/ui/kit/Card';
import { Live } from '@/ui/kit/Live';
import { Heading, Small } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

type Props = {
  main: string;
  sub?: string | null;
  /** Whom the outline on the map comes from. */
  credit?: string | null;
  busy?: boolean;
  /** Tells how far down the map it reaches. */
  onReach?: (y: number) => void;
};

/** Larger still, it would cover the map. */
const capped = { maxFontSizeMultiplier: 1.4 };

/** Says over the top of a map what to do on it. It takes the touches on it: nobody sees what lies under them. */
export const MapBanner = ({ main, sub, credit, busy, onReach }: Props) => (
  <Live onLayout={({ nativeEvent: { layout } }) => onReach?.(layout.y + layout.height)} style={styles.banner}>
    {busy && <ActivityIndicator color={colors.pasture} />}
    <View style={styles.words}>
      <Heading {...capped}>{main}</Heading>
      {sub ? (
        <Small {...capped} style={styles.sub}>
          {sub}
        </Small>
      ) : null}
      {credit ? (
        <Small {...capped} style={styles.credit}>
          {credit}
        </Small>
      ) : null}
    </View>
  </Live>
);

const styles = StyleSheet.create({
  banner: {
    ...cardLook,
    position: 'absolute',
    top: 10,
    left: 10,
    right: 10,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 16,
    paddingVertical: 10,
  },
  words: { flex: 1 },
  // In a browser only the first line grows with the text size.
  sub: { color: colors.inkSoft, textSizeAdjust: '100%' } as TextStyle,
  credit: { fontSize: 12, lineHeight: 17, textSizeAdjust: '100%' } as TextStyle,
});
