import { router } from 'expo-router';
import { Pressable, StyleSheet } from 'react-native';
import { sortNudge, type SortCounts } from '@/lib/books/sort/sortCounts';
import { cardLook } from '@/ui/kit/Card';
import { Body, Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** Says what makes the books wrong, and leads to where it is put right. */
export function SortNudge({ counts }: { counts: SortCounts }) {
  const words = sortNudge(counts);
  if (!words) return null;
  return (
    <Pressable
      role="button"
      onPress={() => router.push('/sort-books')}
      style={({ pressed }) => [styles.card, pressed && styles.pressed]}
    >
      <Text style={styles.title}>{words[0]}</Text>
      <Body>{words[1]}</Body>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  card: { ...cardLook, gap: 2, padding: 18, borderColor: colors.twine },
  title: { fontWeight: '800', fontSize: 17 },
  pressed: { opacity: 0.85 },
});
