import { StyleSheet } from 'react-native';
import { tagParts } from '@/lib/base/tags';
import { Mono } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** An ear tag in two lines, for a narrow column: the herd's part small, the animal's own large under it. */
export function StackedTag({ tag }: { tag: string }) {
  const { small, big } = tagParts(tag) ?? { small: '', big: tag };
  return (
    <>
      <Mono style={styles.small}>{small}</Mono>
      <Mono style={styles.big}>{big}</Mono>
    </>
  );
}

const styles = StyleSheet.create({
  small: { fontSize: 11, color: colors.flint },
  big: { fontWeight: '700', fontSize: 17, color: colors.ink },
});
