import { StyleSheet, View, type StyleProp, type TextStyle, type ViewStyle } from 'react-native';
import { colors } from '@/ui/theme';
import { Mono } from './text';

const SIZES = { m: { height: 34, text: 12 }, l: { height: 64, text: 22 } };

type Props = { text: string; size?: 'm' | 'l'; style?: StyleProp<ViewStyle> };

/** A short code, large, on the colour of a tag. */
export function TagBadge({ text, size = 'm', style }: Props) {
  const { height, text: fontSize } = SIZES[size];
  const shape = { minHeight: height, paddingHorizontal: 0.36 * height, borderRadius: 0.3 * height };
  const number = /\S{10}/.test(text);
  return (
    <View style={[styles.badge, shape, style]}>
      <Mono
        maxFontSizeMultiplier={number ? 1.3 : undefined}
        style={[styles.text, { fontSize }, number && styles.number]}
      >
        {text.toUpperCase()}
      </Mono>
    </View>
  );
}

const styles = StyleSheet.create({
  badge: { alignSelf: 'flex-start', justifyContent: 'center', paddingVertical: 4, backgroundColor: colors.twineFixed },
  text: { fontWeight: '700', letterSpacing: 1, textAlign: 'center', color: colors.onTwine },
  // A tag's number stops growing with the phone's text size before it would break in two. A browser can't cap it.
  number: { textSizeAdjust: '100%' } as TextStyle,
});
