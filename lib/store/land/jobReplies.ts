import { isDay, todayIso } from '@/lib/base/days';
import { select, write, type Db } from '@/lib/store/db';
import { wholeRows } from '@/lib/store/pulled';
import { insertIfNew } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';
import { addFieldEvent, type FieldEventDetails } from './fieldEvents';
import { detailsOf, fieldIdsOf, getJob, isSameContractor, type FieldJob } from './fieldJobs';
import { jobTitle } from './jobMessage';
import { taskOf } from './jobTasks';

export const REPLY_LABEL = { on_way: 'On the way', done: 'Done', cant: 'Can’t do it' } as const;
export type JobReplyStatus = keyof typeof REPLY_LABEL;

/** What a contractor answered on a job's own page. */
export type JobReply = Row<'job_replies', { status: JobReplyStatus }>;

/** Whether it's the word of the contractor who has the job now, and not of one who had it before. */
export const isReplyOf = (contractorName: string | null, { contractor }: JobReply) =>
  !contractor || isSameContractor(contractor, contractorName);

/** The oldest first, also those of contractors who had the job before. */
export const repliesFor = (jobId: string, open?: Db) =>
  select<JobReply>(open, 'SELECT * FROM job_replies WHERE jobId = ? ORDER BY at', jobId);

/** The latest reply to each job from the contractor who has it now, by the job's id. */
export async function latestReplies(open?: Db) {
  const replies = await select<JobReply & Pick<FieldJob, 'contractorName'>>(
    open,
    `SELECT job_replies.*, contractorName FROM job_replies LEFT JOIN field_jobs ON field_jobs.id = jobId ORDER BY at`,
  );
  return new Map<string, JobReply>(
    replies.filter((reply) => isReplyOf(reply.contractorName, reply)).map((reply) => [reply.jobId, reply]),
  );
}

/** Keeps the replies that are new to this phone, and gives them; a finished job is recorded on each of its fields. */
export const applyJobReplies = (pulled: unknown, open?: Db) =>
  write(async (db) => {
    const known = new Set((await select<{ id: string }>(db, 'SELECT id FROM job_replies')).map((reply) => reply.id));
    const fresh: JobReply[] = [];
    for (const row of wholeRows('job_replies', pulled)) {
      if (known.has(row.id)) continue;
      const { id, jobId, status, note = null, contractor = null } = row as JobReply;
      const reply: JobReply = { id, jobId, status, note, at: String(row.at), seen: 0, contractor };
      if (!(await insertIfNew(db, 'job_replies', reply))) continue;
      fresh.push(reply);
      if (status === 'done') await recordDone(db, reply);
    }
    if (fresh.length) db.changed();
    return fresh;
  }, open);

/** The records' ids are the job's and the field's, so a second reply writes over them. */
async function recordDone(db: Db, { jobId, at, note, contractor }: JobReply) {
  const job = await getJob(jobId, db);
  if (!job) return;
  const by = contractor || job.contractorName;
  const day = at.slice(0, 10);
  const record = {
    kind: taskOf(job.task).event,
    happenedOn: isDay(day) ? day : todayIso(),
    product: detailsOf(job).product || null,
    details: JSON.stringify({ jobId, by } satisfies FieldEventDetails),
    note: `${jobTitle(job)} by ${by || 'contractor'}${note ? ` — ${note}` : ''}`,
  };
  for (const fieldId of fieldIdsOf(job)) await addFieldEvent({ ...record, id: `job-${jobId}-${fieldId}`, fieldId }, db);
}
