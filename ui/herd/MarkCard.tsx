import { StyleSheet } from 'react-native';
import { Card } from '@/ui/kit/Card';
import { Body } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { ChipRow } from './ChipRow';

type Props<Key extends string> = {
  label: string;
  why?: string;
  options: readonly { key: Key; label: string }[];
  value: Key | null;
  onPress: (key: Key) => unknown;
};

/** Asks for one fact about an animal. It stands out until it is known. */
export const MarkCard = <Key extends string>({ why, ...chips }: Props<Key>) => (
  <Card style={[styles.card, chips.value === null ? styles.open : styles.known]}>
    {why && <Body>{why}</Body>}
    <ChipRow {...chips} />
  </Card>
);

const styles = StyleSheet.create({
  card: { gap: 10 },
  open: { borderColor: colors.twine },
  known: { borderColor: colors.ink },
});
