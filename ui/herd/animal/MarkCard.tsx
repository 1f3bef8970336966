import { StyleSheet } from 'react-native';
import { Card } from '@/ui/kit/Card';
import { ChipRow } from '@/ui/kit/ChipRow';
import { colors } from '@/ui/theme';

type Props<Key extends string> = {
  label: string;
  why: string;
  options: readonly { key: Key; label: string }[];
  value: Key | null;
  onPress: (key: Key) => unknown;
};

/** Asks for one fact about an animal. It stands out until it is known. */
export const MarkCard = <Key extends string>(props: Props<Key>) => (
  <Card style={props.value === null ? styles.open : styles.known}>
    <ChipRow {...props} />
  </Card>
);

const styles = StyleSheet.create({
  open: { borderColor: colors.twine },
  known: { borderColor: colors.ink },
});
