import { router, Stack, useFocusEffect } from 'expo-router';
import { fetchAnswers, readJobs } from '@/lib/land/jobs/readJobs';
import { Empty } from '@/ui/kit/Empty';
import { ListScreen } from '@/ui/kit/ListScreen';
import { JobRow } from '@/ui/land/jobs/JobRow';
import { useRecords } from '@/ui/useRecords';

/** Every job that contractors were sent, with their latest answers. */
export default function FieldJobs() {
  useFocusEffect(fetchAnswers);
  return (
    <>
      <Stack.Screen options={{ title: 'Jobs sent' }} />
      <ListScreen
        card
        records={useRecords(readJobs)}
        empty={<Empty icon="tractor">No jobs sent yet. Tap a field on the map and Send a job.</Empty>}
      >
        {(listed) => (
          <JobRow {...listed} onPress={() => router.push({ pathname: '/field-job', params: { id: listed.job.id } })} />
        )}
      </ListScreen>
    </>
  );
}
