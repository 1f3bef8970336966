import { StyleSheet } from 'react-native';
import type { slurryWords } from '@/lib/land/building';
import { Card } from '@/ui/kit/Card';
import { Body, Heading, Slab } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** How long the farm's slurry stores last. */
export const SlurryCard = ({ words }: { words: ReturnType<typeof slurryWords> }) => (
  <Card style={styles.card}>
    <Heading>Slurry storage</Heading>
    {words ? (
      <>
        <Slab>{words.room}</Slab>
        <Body>{words.sums}</Body>
        <Body style={words.isShort && styles.short}>{words.rule}</Body>
      </>
    ) : (
      <Body>
        Move your housed cattle into their sheds on the map and this works out how many months of room you have.
      </Body>
    )}
  </Card>
);

const styles = StyleSheet.create({
  card: { gap: 8 },
  short: { fontWeight: '700', color: colors.wait },
});
