import { router } from 'expo-router';
import { jobLines } from '@/lib/land/jobs/jobLines';
import type { Land, Recorded } from '@/lib/land/map/mapRecords';
import { BigButton } from '@/ui/kit/BigButton';
import { LinkLine } from '@/ui/kit/LinkLine';
import { ListCard } from '@/ui/kit/ListCard';
import { Missing } from '@/ui/kit/Loaded';
import { Row } from '@/ui/kit/Row';
import type { Records } from '@/ui/useRecords';
import { Panel, PanelPage } from './Panel';

/** Older ones are a screen of their own. */
const MOST = 6;

type Props = { land: Land; records: Records<Recorded>; onClose: () => void };

/** The contractors' jobs. */
export function JobsPanel({ land, records, onClose }: Props) {
  const { jobs, replies } = records.data ?? {};
  return (
    <Panel title="Jobs" onClose={onClose}>
      <PanelPage>
        <BigButton title="Send a contractor a job" onPress={() => router.push('/field-job')} />
        {!jobs && <Missing {...records} />}
        {jobs && jobs.length > 0 && (
          <ListCard>
            {jobs.slice(0, MOST).map((job) => (
              <Row
                key={job.id}
                chevron
                {...jobLines(job, land.fields, replies?.get(job.id))}
                onPress={() => router.push({ pathname: '/field-job', params: { id: job.id } })}
              />
            ))}
          </ListCard>
        )}
        {jobs && jobs.length > MOST && (
          <LinkLine title={`All ${jobs.length} jobs`} onPress={() => router.push('/field-jobs')} />
        )}
      </PanelPage>
    </Panel>
  );
}
