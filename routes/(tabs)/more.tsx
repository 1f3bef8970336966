import { router, useFocusEffect } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { unreadSupportCount } from '@/lib/link/support/support';
import { HubRow } from '@/ui/kit/HubRow';
import { Screen } from '@/ui/kit/Screen';
import { usePack } from '@/ui/useRegion';

export default function More() {
  const { holding, livestock } = usePack();
  useFocusEffect(countUnread);
  return (
    <Screen title="More">
      <View style={styles.rows}>
        <HubRow
          icon="barn"
          title="Farm settings"
          sub={`${holding.label}, use on a computer, refer a farm`}
          onPress={() => router.push('/farm-settings')}
        />
        <HubRow
          icon="wand"
          title="Wand and scales"
          sub="Connect your EID wand and weigh bars"
          onPress={() => router.push('/kit')}
        />
        <HubRow
          icon="folder"
          title={livestock.assurance.recordsTitle}
          sub="Medicines, fallen stock, visitors, the register"
          onPress={() => router.push('/records')}
        />
        <HubRow
          icon="cloud"
          title="Your data"
          sub="Backup, a second phone, export"
          onPress={() => router.push('/your-data')}
        />
        <HubRow
          icon="tag"
          title="Our products"
          sub="Ear tags, wand and load bars"
          onPress={() => router.push('/products')}
        />
      </View>
    </Screen>
  );
}

/** Brings the dot on the Home tab up to date. */
const countUnread = () => void unreadSupportCount().catch(() => {});

const styles = StyleSheet.create({ rows: { gap: 12 } });
