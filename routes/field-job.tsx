import { Stack, useFocusEffect, useLocalSearchParams } from 'expo-router';
import { useState } from 'react';
import { newJob } from '@/lib/land/jobs/jobEdits';
import { fetchAnswers, readForJob, readJob } from '@/lib/land/jobs/readJobs';
import { id as newId } from '@/lib/store/ids';
import { Card } from '@/ui/kit/Card';
import { Coming } from '@/ui/kit/Coming';
import { Loaded, Missing } from '@/ui/kit/Loaded';
import { Screen } from '@/ui/kit/Screen';
import { Body } from '@/ui/kit/text';
import { JobWizard } from '@/ui/land/jobs/JobWizard';
import { SentJob } from '@/ui/land/jobs/SentJob';
import { useRecords } from '@/ui/useRecords';

/** A job for a contractor: put together step by step, and once it was sent, what came of it. */
export default function FieldJobScreen() {
  const { id, fields = '', task } = useLocalSearchParams<{ id?: string; fields?: string; task?: string }>();
  const [sentId, setSentId] = useState<string>();
  const shown = id ?? sentId;
  useFocusEffect(fetchAnswers);
  if (shown) return <StoredJob key={shown} id={shown} />;
  return (
    <NewJob
      fieldIds={fields.split(',').filter(Boolean)}
      forFence={task === 'fencing'}
      onSent={(job) => setSentId(job)}
    />
  );
}

type NewProps = { fieldIds: string[]; forFence: boolean; onSent: (id: string) => void };

function NewJob({ fieldIds, forFence, onSent }: NewProps) {
  const records = useRecords(readForJob);
  const [id] = useState(newId); // the same at a second try, by which the service host knows the job
  if (!records.data)
    return (
      <Screen>
        <Stack.Screen options={{ title: 'Send a job' }} />
        <Missing {...records} />
      </Screen>
    );
  return (
    <JobWizard
      {...records.data}
      records={records}
      job={newJob(id, records.data.from)}
      edits={{ fieldIds }}
      forFence={forFence}
      startAt={forFence && fieldIds.length ? 2 : 0}
      onSent={() => onSent(id)}
    />
  );
}

function StoredJob({ id }: { id: string }) {
  const records = useRecords(readJob, id);
  const { data, coming, reload } = records;
  if (data?.job.sentAt) return <SentJob {...data} reload={reload} />;
  if (data) return <JobWizard {...data} records={records} onSent={reload} />;
  return (
    <Screen>
      <Stack.Screen options={{ title: 'Job' }} />
      <Loaded records={records}>
        {() =>
          coming ? (
            <Coming when={coming} />
          ) : (
            <Card>
              <Body>This job isn’t on this phone. It may still be on its way, or was deleted on another phone.</Body>
            </Card>
          )
        }
      </Loaded>
    </Screen>
  );
}
