import { router } from 'expo-router';
import { StyleSheet } from 'react-native';
import { HubRow } from '@/ui/kit/HubRow';
import { Screen } from '@/ui/kit/Screen';

/** Leads to what the farm reads tags and weighs with. */
export default function Kit() {
  return (
    <Screen style={styles.rows}>
      <HubRow
        icon="wand"
        title="EID wand"
        sub="Reads a tag straight into Tavrel"
        onPress={() => router.push('/devices')}
      />
      <HubRow
        icon="scale"
        title="Weigh scales"
        sub="Weights fill themselves in"
        onPress={() => router.push('/scales')}
      />
    </Screen>
  );
}

const styles = StyleSheet.create({ rows: { gap: 12 } });
