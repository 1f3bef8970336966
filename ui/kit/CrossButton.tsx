import { Pressable, StyleSheet } from 'react-native';
import { colors, touch } from '@/ui/theme';
import { Text } from './text';

type Props = { label: string; onPress: () => void };

/** Takes a line away. As large as a glove needs, and the lines stand no further apart for it. */
export const CrossButton = ({ label, onPress }: Props) => (
  <Pressable
    role="button"
    aria-label={label}
    onPress={onPress}
    style={({ pressed }) => [styles.button, pressed && styles.pressed]}
  >
    <Text style={styles.cross}>✕</Text>
  </Pressable>
);

const styles = StyleSheet.create({
  button: { width: touch.min, height: touch.min, margin: -12, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.6 },
  cross: { fontSize: 18, color: colors.inkSoft },
});
