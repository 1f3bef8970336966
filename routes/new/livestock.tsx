import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { HubRow } from '@/ui/kit/HubRow';
import { Screen } from '@/ui/kit/Screen';
import { Body } from '@/ui/kit/text';
import { usePack } from '@/ui/useRegion';

/** Each row takes this screen's place, so that leaving its form leads back to where the farmer came from. */
export default function LivestockChange() {
  const { passports } = usePack().features;
  return (
    <Screen>
      <Body style={styles.question}>Which one?</Body>
      <View style={styles.rows}>
        <HubRow
          icon="tag"
          title="Birth"
          sub={passports ? 'Passport clock starts' : 'Registration clock starts'}
          onPress={() => router.replace('/new/birth')}
        />
        <HubRow
          icon="gate"
          title="Movement"
          sub="On or off the holding"
          onPress={() => router.replace('/new/movement')}
        />
        <HubRow icon="fallen" title="Death" sub="Report and collection" onPress={() => router.replace('/new/death')} />
      </View>
    </Screen>
  );
}

const styles = StyleSheet.create({ question: { marginBottom: 18 }, rows: { gap: 12 } });
