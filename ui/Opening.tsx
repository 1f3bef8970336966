import { StyleSheet, View } from 'react-native';
import { lacksSignal } from '@/lib/device/onceSignal';
import { Card } from './kit/Card';
import { Live } from './kit/Live';
import { Waiting } from './kit/Loaded';
import { Body, Heading } from './kit/text';
import { useAfter } from './kit/useAfter';
import { useWatched } from './kit/useWatched';

/** Stands in the place of what a browser still fetches. */
export function Opening() {
  const lacks = useWatched(lacksSignal);
  const late = useAfter(10_000);
  const long = useAfter(300);
  return (
    <View style={styles.page}>
      {(lacks && long) || late ? (
        <Live role="status">
          <Card style={styles.card}>
            <Heading>Needs signal</Heading>
            <Body>This hasn’t come through yet. It opens by itself when you have bars.</Body>
          </Card>
        </Live>
      ) : (
        <Waiting />
      )}
    </View>
  );
}

const styles = StyleSheet.create({ page: { flex: 1, justifyContent: 'center', padding: 20 }, card: { gap: 6 } });
