import type { ReactNode } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { colors, touch } from '@/ui/theme';
import { usePress } from './usePress';

type Props = { label: string; dark?: boolean; disabled?: boolean; onPress: () => unknown; children: ReactNode };

/** A round button with a sign in it. While the work of a press runs, further presses do nothing. */
export function RoundButton({ label, dark, disabled, onPress, children }: Props) {
  const press = usePress(onPress);
  return (
    <Pressable
      role="button"
      aria-label={label}
      disabled={disabled}
      onPress={() => press()}
      style={({ pressed }) => [styles.button, dark && styles.dark, (pressed || disabled) && styles.pressed]}
    >
      {children}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  button: {
    width: touch.min,
    height: touch.min,
    borderRadius: touch.min / 2,
    alignItems: 'center',
    justifyContent: 'center',
    flexShrink: 0,
  },
  dark: { backgroundColor: colors.ink },
  pressed: { opacity: 0.6 },
});
