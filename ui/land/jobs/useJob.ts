import { useCallback, useRef, useState } from 'react';
import { tell } from '@/lib/device/dialogs';
import {
  contractorOf,
  editsSince,
  isChanged,
  toggled,
  whatJobLacks,
  withEdits,
  type JobEdits,
} from '@/lib/land/jobs/jobEdits';
import type { ForJob } from '@/lib/land/jobs/readJobs';
import { keepSent, passOn, prepareJob } from '@/lib/land/jobs/sendJob';
import { detailsOf, fieldIdsOf, type FieldJob, type JobSentVia } from '@/lib/store/land/fieldJobs';
import { jobWarnings } from '@/lib/store/land/jobWarnings';
import { tellFailure } from '@/ui/tellFailure';
import { trySave } from '@/ui/trySave';
import type { JobMapHandle } from './JobMap';

type Props = ForJob & {
  /** As it is stored, or a new one. */
  job: FieldJob;
  edits?: JobEdits;
  /** The job is kept as sent by now. */
  onSent: () => unknown;
};

/** A job that is being put together or changed, and its way out. What is said of it is kept once it is sent. */
export function useJob({ job: stored, fields, from, contractors, edits: first = {}, onSent }: Props) {
  const [edits, setEdits] = useState(first);
  const [busy, setBusy] = useState(false);
  const map = useRef<JobMapHandle>(null);
  const waiting = useRef<AbortController>(null);
  /** Ends the wait for the link, and nothing is sent. */
  const stop = useCallback(() => {
    waiting.current?.abort();
    setBusy(false);
  }, []);
  const edit = useCallback(
    (more: JobEdits | ((was: JobEdits) => JobEdits)) =>
      setEdits((was) => ({ ...was, ...(typeof more === 'function' ? more(was) : more) })),
    [],
  );
  /** Picks a field or drops it; two quick taps on the map both count. */
  const toggle = (id: string) => edit((was) => ({ fieldIds: toggled(was.fieldIds ?? fieldIdsOf(stored), id) }));

  const job = withEdits(stored, edits);
  const ids = fieldIdsOf(job);
  const picked = fields.filter(({ id }) => ids.includes(id));
  const warnings = jobWarnings(job.task, job.dueFrom, job.dueTo, picked);
  const outgoing = { job, fields: picked, farm: from.farm, warnings };

  const send = async (via: JobSentVia) => {
    const lack = whatJobLacks(job, picked);
    if (lack) return tell(...lack);
    setBusy(true);
    const { signal } = (waiting.current = new AbortController());
    const kept = await trySave(async () => {
      const ready = await prepareJob(outgoing, async () => map.current?.picture(), signal);
      if (signal.aborted) return null;
      const sending = { via, link: ready.link };
      return { ...sending, ready: { ...ready, job: await keepSent(ready.job, edits, sending) } };
    });
    if (kept?.result) {
      await onSent();
      setEdits((now) => editsSince(edits, now));
    }
    if (!signal.aborted) setBusy(false);
    if (!kept?.result) return;
    const { ready, link } = kept.result;
    try {
      if ((await passOn(ready, { via, link })) && !link) await tell(...IN_WORDS);
    } catch (error) {
      await tellFailure('Couldn’t open it', error);
    }
  };

  return {
    ...outgoing,
    details: detailsOf(job),
    contractor: edits.contractor ?? contractorOf(stored), // as it is being typed
    contractors,
    isUnsent: isChanged(stored, edits),
    all: fields,
    edit,
    toggle,
    busy,
    map,
    send,
    stop,
  };
}

export type EditedJob = ReturnType<typeof useJob>;

const IN_WORDS = [
  'Sent without the map link',
  'No signal, or cloud backup is off, so the message went in words only. Send it again with signal to add the map.',
] as const;
