import { useMemo } from 'react';
import { StyleSheet, View } from 'react-native';
import { bareTag } from '@/lib/base/compareTags';
import { listAnimals } from '@/lib/store/herd/animals';
import { TagNo } from '@/ui/kit/TagNo';
import { Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { useRecords } from '@/ui/useRecords';

/** The tags that were read, and whether each is one of the farm's: also one that has been sold. */
export function ReadTags({ tags }: { tags: readonly string[] }) {
  const { data: animals, coming } = useRecords(listAnimals);
  const known = useMemo(() => new Set(animals?.map(({ tag }) => bareTag(tag))), [animals]);
  const allHere = !!animals && !coming; // until then, that a tag isn't among them says nothing
  return tags.map((tag, i) => (
    <View key={i} style={styles.row}>
      <TagNo tag={tag} style={styles.tag} />
      {known.has(bareTag(tag)) ? (
        <Text style={styles.word}>✓ on your farm</Text>
      ) : (
        allHere && <Text style={[styles.word, styles.warning]}>not on your farm</Text>
      )}
    </View>
  ));
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', alignItems: 'center', columnGap: 12 },
  tag: { maxWidth: '100%' },
  word: { fontWeight: '700', fontSize: 15 },
  warning: { color: colors.twine },
});
