import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View, type StyleProp, type ViewStyle } from 'react-native';
import { colors } from '@/ui/theme';

type Props = {
  /** What a screen reader says in place of the words inside, which are hidden from it where they stand. */
  label: string;
  /** Given where it shows and hides what stands beneath. */
  open?: boolean;
  disabled?: boolean;
  onPress: () => void;
  onLongPress?: () => void;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
};

/**
 * A block that is one button with a spoken name of its own. The button lies over the words, not around them: words inside
 * a button must all be part of its name, or who presses it by voice doesn't find it.
 */
export const Control = ({ label, open, disabled, onPress, onLongPress, style, children }: Props) => (
  <View style={style}>
    {children}
    <Pressable
      role="button"
      aria-label={label}
      aria-expanded={open}
      disabled={disabled}
      onPress={onPress}
      onLongPress={onLongPress}
      style={({ pressed }) => [StyleSheet.absoluteFill, pressed && styles.pressed]}
    />
  </View>
);

// A veil in the ground's colour: the block looks as every pressed button does.
const styles = StyleSheet.create({ pressed: { backgroundColor: colors.bg, opacity: 0.15 } });
