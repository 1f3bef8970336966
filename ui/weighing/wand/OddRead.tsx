import { StyleSheet } from 'react-native';
import { Card } from '@/ui/kit/Card';
import { Body, Mono } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** What the wand sent, where that is no tag number. */
export const OddRead = ({ text }: { text: string }) => (
  <Card style={styles.card}>
    <Body>The wand sent this, which isn't a tag number Tavrel knows:</Body>
    <Mono selectable style={styles.text}>
      {text}
    </Mono>
    <Body>Send a screenshot of this to Tavrel support and we'll teach the app your wand's format.</Body>
  </Card>
);

const styles = StyleSheet.create({
  card: { gap: 8, backgroundColor: colors.twineTint, borderColor: colors.twine },
  text: { fontSize: 16, color: colors.ink },
});
