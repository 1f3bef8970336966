import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { openAnimal } from '@/ui/herd/herdLook';
import { Row } from '@/ui/kit/Row';
import { TagNo } from '@/ui/kit/TagNo';
import { Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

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
  return (
    <Row
      title={
        <View style={styles.line}>
          <TagNo tag={tag} style={styles.tag} />
          <Text style={[styles.text, strong && styles.strong, urgent && styles.urgent]}>{text}</Text>
        </View>
      }
      onPress={animalId ? () => openAnimal(animalId) : undefined}
    />
  );
});

const styles = StyleSheet.create({
  // Words that don't fit beside the tag stand under it.
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 12 },
  tag: { flexShrink: 1 },
  text: { flexGrow: 1, flexShrink: 1, flexBasis: 110, fontSize: 13.5, color: colors.flint },
  strong: { fontWeight: '700', fontSize: 14, color: colors.ink },
  urgent: { color: colors.twine },
});
