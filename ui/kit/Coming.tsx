import { StyleSheet, View } from 'react-native';
import { colors } from '@/ui/theme';
import type { Records } from '@/ui/useRecords';
import { Card } from './Card';
import { IconDisc } from './IconDisc';
import { Live } from './Live';
import { Body, Heading } from './text';

const WORDS = {
  coming: {
    title: 'Your farm’s records are on their way.',
    more: 'They show here as they come in. A big herd on a weak signal takes a few minutes.',
  },
  late: {
    title: 'Your farm’s records aren’t here yet.',
    more: 'They couldn’t be fetched. They come in by themselves once there’s a good signal.',
  },
};

/** Stands above what has come of the farm's first records, or in its place, as long as more are on their way. */
export const Coming = ({ when }: { when: NonNullable<Records<unknown>['coming']> }) => (
  <Live>
    <Card style={styles.card}>
      <IconDisc name="cloud" size={44} />
      <View style={styles.words}>
        <Heading>{WORDS[when].title}</Heading>
        <Body style={styles.quiet}>{WORDS[when].more}</Body>
      </View>
    </Card>
  </Live>
);

const styles = StyleSheet.create({
  card: { flexDirection: 'row', gap: 14 },
  words: { flex: 1, gap: 4 },
  quiet: { color: colors.flint },
});
