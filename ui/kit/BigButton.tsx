import { Pressable, StyleSheet, type PressableProps, type StyleProp, type ViewStyle } from 'react-native';
import { colors, radius, touch, type } from '@/ui/theme';
import { Text } from './text';
import { usePress } from './usePress';

type Props = Omit<PressableProps, 'accessibilityRole' | 'children' | 'style'> & {
  title: string;
  variant?: 'primary' | 'ghost';
  style?: StyleProp<ViewStyle>;
};

/** The main action of a screen or card. While the work of a press runs, further presses do nothing. */
export function BigButton({ title, variant = 'primary', style, onPress, ...rest }: Props) {
  const press = usePress(onPress);
  return (
    <Pressable
      role="button"
      {...rest}
      onPress={press}
      style={({ pressed }) => [styles.button, styles[variant], pressed && styles.pressed, style]}
    >
      <Text style={[styles.title, variant === 'primary' && styles.onPrimary]}>{title}</Text>
    </Pressable>
  );
}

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
  pressed: { opacity: 0.85 },
  title: { fontFamily: type.sansBold, fontWeight: '800', fontSize: 15.5, textAlign: 'center' },
  onPrimary: { color: colors.bg },
});
