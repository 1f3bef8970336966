import { Pressable, StyleSheet } from 'react-native';
import { colors, touch } from '@/ui/theme';
import { Text } from './text';
import { usePress } from './usePress';

type Props = { title: string; disabled?: boolean; open?: boolean; onPress: () => unknown };

/** A lesser action, as a line of text. `open` is given where it shows and hides what stands beneath. */
export function LinkLine({ title, disabled, open, onPress }: Props) {
  const press = usePress(onPress);
  return (
    <Pressable
      role="button"
      aria-expanded={open}
      disabled={disabled}
      onPress={() => press()}
      style={({ pressed }) => [styles.line, pressed && styles.pressed, disabled && styles.disabled]}
    >
      <Text style={styles.words}>{title}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  line: { minHeight: touch.min, justifyContent: 'center', paddingVertical: 8, alignSelf: 'flex-start' },
  pressed: { opacity: 0.85 },
  disabled: { opacity: 0.6 },
  words: { fontWeight: '700', fontSize: 16, color: colors.pasture, textDecorationLine: 'underline' },
});
