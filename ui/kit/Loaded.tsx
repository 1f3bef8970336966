import type { ReactNode } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { colors } from '@/ui/theme';
import type { Records } from '@/ui/useRecords';
import { BigButton } from './BigButton';
import { Card } from './Card';
import { Live } from './Live';
import { Body, Heading } from './text';
import { useAfter } from './useAfter';

type Props<Data> = { records: Records<Data>; children: (data: Data) => ReactNode };

/** Draws what a screen has read; before that it waits, or says that the reading failed and offers to try again. */
export const Loaded = <Data,>({ records, children }: Props<Data>) =>
  records.loaded ? children(records.data as Data) : <Missing {...records} />;

/** Stands where records aren't there yet. */
export const Missing = ({ failed, reload }: Pick<Records<unknown>, 'failed' | 'reload'>) =>
  failed ? (
    <Live role="alert">
      <Card style={styles.card}>
        <Heading>This didn’t load</Heading>
        <Body>Nothing was changed. Try again.</Body>
        <BigButton title="Try again" onPress={reload} />
      </Card>
    </Live>
  ) : (
    <Waiting />
  );

/** Most records are there within a blink: a spinner that shows for less than that only flickers. */
export function Waiting() {
  const long = useAfter(300);
  return (
    <View style={styles.waiting}>
      {long && <ActivityIndicator accessibilityLabel="Loading" size="large" color={colors.pasture} />}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  waiting: { minHeight: 120, justifyContent: 'center' },
});
