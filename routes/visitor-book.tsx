import { router } from 'expo-router';
import { StyleSheet } from 'react-native';
import { listVisitors } from '@/lib/store/health/visitors';
import { BigButton } from '@/ui/kit/BigButton';
import { ListScreen } from '@/ui/kit/ListScreen';
import { DatedCard } from '@/ui/records/DatedCard';
import { useRecords } from '@/ui/useRecords';

/** Who came onto the farm. */
export default function VisitorBook() {
  return (
    <ListScreen
      records={useRecords(listVisitors)}
      header={<BigButton title="Log a visitor" onPress={() => router.push('/new/visitor')} style={styles.log} />}
      empty="Empty book. The vet, the tanker driver, the rep — log them as they come."
    >
      {({ name, reason, visitedOn, vehicle }) => (
        <DatedCard
          title={[name, reason].filter(Boolean).join(' — ')}
          dated={[visitedOn, vehicle].filter(Boolean).join(' · ')}
        />
      )}
    </ListScreen>
  );
}

const styles = StyleSheet.create({ log: { marginBottom: 16 } });
