import { router } from 'expo-router';
import { useRef } from 'react';
import { StyleSheet, View, type ScrollView } from 'react-native';
import { deskAddress } from '@/lib/account/desk';
import { readFarmSettings } from '@/lib/account/settings/farmSettings';
import { SettingsForm } from '@/ui/account/settings/SettingsForm';
import { Coming } from '@/ui/kit/Coming';
import { HubRow } from '@/ui/kit/HubRow';
import { Loaded } from '@/ui/kit/Loaded';
import { Screen } from '@/ui/kit/Screen';
import { RemindersCard } from '@/ui/today/RemindersCard';
import { useRecords } from '@/ui/useRecords';

/** What all of the farm's papers and rules are made from. */
export default function FarmSettings() {
  const settings = useRecords(readFarmSettings);
  const desk = deskAddress().replace(/(?=[.:/])/g, '\u200b'); // large text breaks it there
  const page = useRef<ScrollView>(null);
  return (
    <Screen ref={page}>
      <RemindersCard />
      {settings.coming ? (
        <Coming when={settings.coming} /> // the farm's own settings would replace what was typed here
      ) : (
        <Loaded records={settings}>{(stored) => <SettingsForm stored={stored} page={page} />}</Loaded>
      )}
      <View style={styles.rows}>
        <HubRow
          icon="document"
          title="Use on a computer"
          sub={`${desk} — the farm on a big screen`}
          onPress={() => router.push('/desk')}
        />
        <HubRow
          icon="handshake"
          title="Refer a farm"
          sub="Share your link, earn on what they pay"
          onPress={() => router.push('/referrals')}
        />
      </View>
    </Screen>
  );
}

const styles = StyleSheet.create({ rows: { gap: 12, marginTop: 18 } });
