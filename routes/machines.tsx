import { router } from 'expo-router';
import { StyleSheet } from 'react-native';
import { isDay, todayIso } from '@/lib/base/days';
import { listMachineJobs } from '@/lib/store/health/machines';
import { BigButton } from '@/ui/kit/BigButton';
import { ListScreen } from '@/ui/kit/ListScreen';
import { Hint, Text } from '@/ui/kit/text';
import { DatedCard } from '@/ui/records/DatedCard';
import { colors } from '@/ui/theme';
import { useRecords } from '@/ui/useRecords';

/** The services and jobs done on the farm's machines, with the day that the next one is due. */
export default function Machines() {
  const today = todayIso();
  return (
    <ListScreen
      records={useRecords(listMachineJobs)}
      header={
        <BigButton title="Log a service or job" onPress={() => router.push('/new/machine-job')} style={styles.log} />
      }
      empty="Nothing logged. Services, MOTs, loader checks — log the job and when it's next due, and the reminder lands on your Home screen."
      footer={
        <Hint style={styles.why}>
          Maintenance records also keep assessors happy — vehicles and kit come up in farm assurance.
        </Hint>
      }
    >
      {({ machine, job, doneOn, nextDue }) => (
        <DatedCard title={`${machine} — ${job}`} dated={`DONE ${doneOn}`}>
          {isDay(nextDue) && (
            <Text style={[styles.next, nextDue <= today && styles.overdue]}>
              {nextDue <= today ? `Overdue — was due ${nextDue}` : `Next due ${nextDue}`}
            </Text>
          )}
        </DatedCard>
      )}
    </ListScreen>
  );
}

const styles = StyleSheet.create({
  log: { marginBottom: 16 },
  next: { fontWeight: '700', fontSize: 14, color: colors.pasture },
  overdue: { color: colors.twine },
  why: { marginTop: 16 },
});
