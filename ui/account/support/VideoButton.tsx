import { Pressable, StyleSheet } from 'react-native';
import { Text } from '@/ui/kit/text';
import { usePress } from '@/ui/kit/usePress';
import { colors, radius } from '@/ui/theme';

export function VideoButton({ onPress }: { onPress: () => unknown }) {
  const press = usePress(onPress);
  return (
    <Pressable
      role="button"
      aria-label="Play video"
      onPress={() => press()}
      style={({ pressed }) => [styles.button, pressed && styles.pressed]}
    >
      <Text style={styles.sign}>▶</Text>
      <Text style={styles.word}>Video</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  button: {
    width: 160,
    height: 110,
    gap: 4,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.card,
    backgroundColor: colors.ink,
  },
  pressed: { opacity: 0.85 },
  sign: { fontSize: 30, color: colors.bg },
  word: { fontWeight: '700', fontSize: 15, color: colors.bg },
});
