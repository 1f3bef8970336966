import { router } from 'expo-router';
import { StyleSheet } from 'react-native';
import { farmsJoined } from '@/lib/link/farm/farm';
import { getFilingManagedByUs } from '@/lib/store/herd/reports';
import { CloudCard } from '@/ui/account/CloudCard';
import { YourDataCard } from '@/ui/account/YourDataCard';
import { HubRow } from '@/ui/kit/HubRow';
import { Screen } from '@/ui/kit/Screen';
import { useWatched } from '@/ui/kit/useWatched';
import { useRecords } from '@/ui/useRecords';
import { usePack } from '@/ui/useRegion';

export default function YourData() {
  const managed = useRecords(getFilingManagedByUs);
  const { appointAgent } = usePack().features;
  const farm = useWatched(farmsJoined); // an export of the one before is no leave to close this one
  return (
    <Screen style={styles.page}>
      <CloudCard />
      {appointAgent && (managed.loaded || managed.failed) && (
        <HubRow icon="gate" {...(managed.data ? APPOINTED : APPOINT)} onPress={() => router.push('/appoint-agent')} />
      )}
      <HubRow
        icon="envelope"
        title="Bills by email"
        sub="Connect your email and bills come in by themselves"
        onPress={() => router.push('/bills-email')}
      />
      <YourDataCard key={farm} />
    </Screen>
  );
}

const APPOINT = { title: 'Let Tavrel file for you', sub: 'Appoint us as your BCMS agent' };
const APPOINTED = { title: 'Tavrel is your agent', sub: "Your BCMS login, or tell us it's ended" };

const styles = StyleSheet.create({ page: { gap: 14 } });
