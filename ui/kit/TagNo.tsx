import { StyleSheet, Text as NativeText, type StyleProp, type TextStyle } from 'react-native';
import { tagParts } from '@/lib/base/tags';
import { colors } from '@/ui/theme';
import { Mono } from './text';

type Props = { tag?: string | null; size?: 'm' | 'l'; style?: StyleProp<TextStyle> };

/** An ear-tag number: the herd's part small, the animal's own large. */
export function TagNo({ tag, size = 'm', style }: Props) {
  const parts = tagParts(tag);
  const big = [styles.big, size === 'l' && styles.bigL];
  if (!parts) return <Mono style={[big, style]}>{tag ?? ''}</Mono>;
  return (
    // It rather shrinks than loses a digit: a cut-off number is another animal's.
    <NativeText numberOfLines={1} adjustsFontSizeToFit style={[steady, style]}>
      <Mono style={[styles.small, size === 'l' && styles.smallL]}>{`${parts.small}  `}</Mono>
      <Mono style={big}>{parts.big}</Mono>
    </NativeText>
  );
}

// A browser can't fit text to its line, so there the number doesn't grow with the phone's text size.
const steady = { textSizeAdjust: '100%' } as TextStyle;

const styles = StyleSheet.create({
  small: { fontSize: 11.5, letterSpacing: 0.4, color: colors.flint },
  smallL: { fontSize: 13 },
  big: { fontWeight: '700', fontSize: 17, color: colors.ink },
  bigL: { fontSize: 24 },
});
