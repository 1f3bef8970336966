import { memo } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { TagNo } from '@/ui/kit/TagNo';
import { Text } from '@/ui/kit/text';
import { colors, touch } from '@/ui/theme';
import { openAnimal } from './herdLook';

type Props = {
  /** Null where there is no one animal to open. */
  animalId: string | null;
  tag: string;
  text: string;
  strong?: boolean;
  urgent?: boolean;
};

/** An animal's tag with a few words beside it; a press opens the animal. */
export const TagRow = memo(function TagRow({ animalId, tag, text, strong, urgent }: Props) {
  const words = (
    <>
      <TagNo tag={tag} style={styles.tag} />
      <Text style={[styles.text, strong && styles.strong, urgent && styles.urgent]}>{text}</Text>
    </>
  );
  if (!animalId) return <View style={styles.row}>{words}</View>;
  return (
    <Pressable
      role="button"
      onPress={() => openAnimal(animalId)}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      {words}
    </Pressable>
  );
});

const styles = StyleSheet.create({
  // Words that don't fit beside the tag stand under it.
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    columnGap: 12,
    minHeight: touch.min,
    paddingVertical: 10,
    paddingHorizontal: 16,
  },
  pressed: { opacity: 0.6 },
  tag: { flexShrink: 1 },
  text: { flexGrow: 1, flexShrink: 1, flexBasis: 130, fontSize: 13.5, color: colors.flint },
  strong: { fontWeight: '700', fontSize: 14, color: colors.ink },
  urgent: { color: colors.twine },
});
