import { Pressable, StyleSheet } from 'react-native';
import { colors, touch } from '@/ui/theme';
import { takeOut } from '@/ui/trySave';
import { Text } from './text';
import { useSettling } from './useSettling';

type Props = {
  label: string;
  onPress: () => unknown;
  /** It puts away what lies over the page, and takes nothing out of a list. */
  closes?: boolean;
};

/** Takes a line away. As large as a glove needs, and the lines stand no further apart for it. */
export function CrossButton({ label, onPress, closes }: Props) {
  const settling = useSettling(); // or the second of two quick taps on "Add" would take away what the first one added
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={() => void (closes ? onPress() : takeOut(onPress))}
      style={({ pressed }) => [styles.button, pressed && styles.pressed, settling]}
    >
      <Text style={styles.cross}>✕</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  button: { width: touch.min, height: touch.min, margin: -12, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.6 },
  cross: { fontSize: 18, color: colors.inkSoft },
});
