import {
  Platform,
  StyleSheet,
  Text as NativeText,
  type ColorValue,
  type StyleProp,
  type TextStyle,
} from 'react-native';
import { tagParts } from '@/lib/base/tags';
import { colors } from '@/ui/theme';
import { Mono } from './text';

type Props = {
  tag?: string | null;
  size?: 'm' | 'l';
  color?: ColorValue;
  /** Stands on a ticked row, where grey would be hard to read in the sun. */
  picked?: boolean;
  style?: StyleProp<TextStyle>;
};

/** An ear-tag number: the herd's part small, the animal's own large. */
export function TagNo({ tag, size = 'm', picked, color = picked ? colors.ink : undefined, style }: Props) {
  const parts = tagParts(tag);
  const tint = color ? { color } : undefined;
  const big = [styles.big, size === 'l' && styles.bigL, tint];
  if (!parts) return <Mono style={[big, style]}>{tag ?? ''}</Mono>;
  return (
    <NativeText {...whole} style={style}>
      <Mono style={[styles.small, size === 'l' && styles.smallL, tint]}>{`${parts.small}  `}</Mono>
      <Mono style={big}>{parts.big}</Mono>
    </NativeText>
  );
}

// A number that lost a digit would be another animal's. It shrinks to its line; a browser, which can't do that, takes a
// second line.
const whole = Platform.OS === 'web' ? {} : { numberOfLines: 1, adjustsFontSizeToFit: true };

const styles = StyleSheet.create({
  small: { fontSize: 11.5, letterSpacing: 0.4, color: colors.flint },
  smallL: { fontSize: 13 },
  big: { fontWeight: '700', fontSize: 17, color: colors.ink },
  bigL: { fontSize: 24 },
});
