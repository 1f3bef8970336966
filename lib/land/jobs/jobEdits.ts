import type { Words } from '@/lib/device/dialogs';
import type { FencePlan } from '@/lib/land/fence/fence';
import { detailsOf, fieldIdsOf, type FieldJob, type FieldJobDetails } from '@/lib/store/land/fieldJobs';
import { guessTask } from '@/lib/store/land/jobTasks';

/** A contractor as typed: what isn't known is empty. */
export type TypedContractor = Record<'name' | 'phone' | 'email', string>;

/** What the farmer has said of a job and not sent yet. It lies over the job as it is stored by now. */
export type JobEdits = Partial<Pick<FieldJob, 'task' | 'dueFrom' | 'dueTo'>> &
  Omit<FieldJobDetails, 'areas' | 'billId' | 'billAmount' | 'billVat' | 'notBills' | 'earlier'> & {
    fieldIds?: readonly string[];
    contractor?: TypedContractor;
  };

/** A job that nobody was sent yet. It isn't stored before that. */
export const newJob = (id: string, { name, phone }: { name: string; phone: string }): FieldJob => ({
  id,
  ref: null,
  fieldIds: '[]',
  task: 'other',
  details: JSON.stringify({ typed: true, contactName: name, contactPhone: phone } satisfies FieldJobDetails),
  dueFrom: null,
  dueTo: null,
  contractorName: null,
  contractorPhone: null,
  contractorEmail: null,
  shareToken: null,
  sentVia: null,
  sentAt: null,
  createdAt: '',
});

/** The job with what the farmer says of it; whatever else others wrote into it stays. */
export function withEdits(job: FieldJob, edits: JobEdits): FieldJob {
  const { fieldIds, task, dueFrom, dueTo, contractor, ...said } = edits;
  const details = { ...detailsOf(job), ...said };
  const named = details.typed && said.what?.trim() ? taskIn(said.what, !!details.fence) : task;
  // A fence that was worked out is no part of the spraying that the farmer wants instead.
  if (named && named !== 'fencing') details.fence = details.fenceLines = undefined;
  return {
    ...job,
    ...(fieldIds && { fieldIds: JSON.stringify(fieldIds) }),
    ...(named && { task: named }),
    ...(dueFrom !== undefined && { dueFrom }),
    ...(dueTo !== undefined && { dueTo }),
    ...(contractor && {
      contractorName: contractor.name.trim() || null,
      contractorPhone: contractor.phone.trim() || null,
      contractorEmail: contractor.email.trim() || null,
    }),
    details: JSON.stringify(details),
  };
}

/** What the farmer's own words ask for. With a fence worked out it is that, unless they name other work. */
function taskIn(what: string, hasFence: boolean) {
  const task = guessTask(what);
  return task === 'other' && hasFence ? 'fencing' : task;
}

/** What was said since these edits were sent. */
export const editsSince = (sent: JobEdits, now: JobEdits): JobEdits =>
  Object.fromEntries(Object.entries(now).filter(([name, value]) => value !== sent[name as keyof JobEdits]));

/** Whether the job would be another with these edits: a box that was emptied again changes nothing. */
export function isChanged(job: FieldJob, edits: JobEdits) {
  const was: { [name: string]: unknown } = {
    ...detailsOf(job),
    ...job,
    fieldIds: fieldIdsOf(job),
    contractor: contractorOf(job),
  };
  const text = (value: unknown) => JSON.stringify(Array.isArray(value) ? [...value].sort() : value || '');
  return Object.entries(edits).some(([name, value]) => text(value) !== text(was[name]));
}

export const contractorOf = (job: FieldJob): TypedContractor => ({
  name: job.contractorName ?? '',
  phone: job.contractorPhone ?? '',
  email: job.contractorEmail ?? '',
});

export const toggled = (ids: readonly string[], id: string) =>
  ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id];

/** Takes in a fence that was worked out for the job. */
export const fenceJob = ({ fieldIds, lines, what }: FencePlan, said?: string): JobEdits => ({
  task: 'fencing',
  typed: true,
  what: said?.trim() ? said : 'Fencing',
  fence: what,
  fenceLines: lines,
  ...(fieldIds.length > 0 && { fieldIds }),
});

/** Why a job can't be sent yet. */
export function whatJobLacks(job: FieldJob, fields: readonly unknown[]): Words | null {
  if (!fields.length) return ['Pick the field first', 'Tap the fields the job is on.'];
  const { typed, what } = detailsOf(job);
  return typed && !what?.trim() && !job.sentAt ? ['What’s the job?', 'Say what the job is.'] : null;
}
