import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View, type PressableProps, type StyleProp, type ViewStyle } from 'react-native';
import { colors, radius, touch, type } from '@/ui/theme';
import { useLargeText, wordWide } from './largeText';
import { Text } from './text';
import { usePress } from './usePress';

type Props = Omit<PressableProps, 'accessibilityRole' | 'children' | 'style'> & {
  title: string;
  variant?: 'primary' | 'ghost';
  /** Stands in a `Pair`. */
  half?: boolean;
  /** Can't be pressed now, and is dimmed to show it. With `disabled` alone its title has to. */
  off?: boolean;
  /** In large letters, to be read from further off. */
  far?: boolean;
  style?: StyleProp<ViewStyle>;
};

/** The main action of a screen or card. While the work of a press runs, further presses do nothing. */
export function BigButton({ title, variant = 'primary', half, off, far, disabled, style, onPress, ...rest }: Props) {
  const press = usePress(onPress);
  const large = useLargeText();
  const width = half && [styles.half, wordWide, large && styles.line];
  return (
    <Pressable
      role="button"
      {...rest}
      disabled={off || disabled}
      onPress={press}
      style={({ pressed }) => [
        styles.button,
        styles[variant],
        width,
        pressed && styles.pressed,
        off && styles.off,
        style,
      ]}
    >
      <Text style={[styles.title, variant === 'primary' && styles.onPrimary, far && !large && styles.far]}>
        {title}
      </Text>
    </Pressable>
  );
}

/** Two buttons of one width side by side; in large text one stands over the other. */
export const Pair = ({ children }: { children: ReactNode }) => <View style={styles.pair}>{children}</View>;

const styles = StyleSheet.create({
  button: {
    minHeight: touch.min,
    borderRadius: radius.control,
    paddingHorizontal: 14,
    paddingVertical: 8,
    alignItems: 'center',
    justifyContent: 'center',
  },
  primary: { backgroundColor: colors.ink },
  ghost: { backgroundColor: colors.surface, borderWidth: 1, borderColor: colors.edge },
  pair: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  half: { flex: 1 },
  line: { flexBasis: '100%' },
  pressed: { opacity: 0.85 },
  off: { opacity: 0.5 },
  title: { fontFamily: type.sansBold, fontWeight: '800', fontSize: 15.5, textAlign: 'center' },
  onPrimary: { color: colors.bg },
  far: { fontSize: 22, maxWidth: '100%' }, // a browser, which doesn't tell its text size, breaks a word too wide
});
