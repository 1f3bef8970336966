import { Pressable, StyleSheet } from 'react-native';
import { Icon, type IconName } from '@/ui/icons';
import { colors, touch } from '@/ui/theme';
import { Text } from './text';
import { usePress } from './usePress';

type Props = {
  title: string;
  /** The spoken name, where the title alone doesn't say what it is about. */
  label?: string;
  icon?: IconName;
  disabled?: boolean;
  /** Given where it shows and hides what stands beneath. */
  open?: boolean;
  /** In the colour of warnings, for what takes something away. */
  warns?: boolean;
  /** In grey, for what is done and can be done again. */
  quiet?: boolean;
  onPress: () => unknown;
};

/** A lesser action, as a line of text. */
export function LinkLine({ title, label, icon, disabled, open, warns, quiet, onPress }: Props) {
  const press = usePress(onPress);
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-expanded={open}
      disabled={disabled}
      onPress={() => press()}
      style={({ pressed }) => [styles.line, pressed && styles.pressed, disabled && styles.disabled]}
    >
      {icon && <Icon name={icon} size={22} color={colors.pasture} />}
      <Text style={[styles.words, warns && styles.warning, quiet && styles.quiet]}>{title}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: touch.min,
    paddingVertical: 8,
    alignSelf: 'flex-start',
  },
  pressed: { opacity: 0.85 },
  disabled: { opacity: 0.6 },
  words: { flexShrink: 1, fontWeight: '700', fontSize: 16, color: colors.pasture, textDecorationLine: 'underline' },
  warning: { color: colors.twine },
  quiet: { color: colors.flint },
});
