import { isDay, todayIso } from '@/lib/base/days';
import { select, write, type Db } from '@/lib/store/db';
import { wholeRows } from '@/lib/store/pulled';
import { insertIfNew, updateAll } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';
import type { FieldEventDetails } from './fieldEvents';
import { detailsOf, fieldIdsOf, getJob, isSameContractor, type FieldJob } from './fieldJobs';
import { jobTitle } from './jobMessage';
import { taskOf } from './jobTasks';

export const REPLY_LABEL = { on_way: 'On the way', done: 'Done', cant: 'Can’t do it' } as const;
export type JobReplyStatus = keyof typeof REPLY_LABEL;

/** What a contractor answered on a job's own page. */
export type JobReply = Row<'job_replies', { status: JobReplyStatus }>;

/** Whether it came after the job was sent last: sent again, that is another job. */
const isToLast = ({ sentAt }: Pick<FieldJob, 'sentAt'>, { at }: JobReply) => at >= (sentAt ?? '');

/** Whether it's the word of the contractor who has the job now, on what he was sent last. */
export const isReplyOf = (job: Pick<FieldJob, 'contractorName' | 'sentAt'>, reply: JobReply) =>
  (!reply.contractor || isSameContractor(reply.contractor, job.contractorName)) && isToLast(job, reply);

/** The oldest first, also those of contractors who had the job before. */
export const repliesFor = (jobId: string, open?: Db) =>
  select<JobReply>(open, 'SELECT * FROM job_replies WHERE jobId = ? ORDER BY at', jobId);

/** The latest reply to each job as it was sent last, from the contractor who has it now, by the job's id. */
export async function latestReplies(open?: Db) {
  const replies = await select<JobReply & Pick<FieldJob, 'contractorName' | 'sentAt'>>(
    open,
    `SELECT job_replies.*, contractorName, sentAt FROM job_replies LEFT JOIN field_jobs ON field_jobs.id = jobId ORDER BY at`,
  );
  return new Map<string, JobReply>(
    replies.filter((reply) => isReplyOf(reply, reply)).map((reply) => [reply.jobId, reply]),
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
      if (await insertIfNew(db, 'job_replies', reply)) fresh.push(reply);
    }
    for (const reply of fresh) if (reply.status === 'done') await recordDone(db, reply);
    if (fresh.length) db.changed();
    return fresh;
  }, open);

/**
 * Records a "Done" on each of the job's fields. Said again of what was sent last, it puts that record right; any other has a
 * record of its own, under an id that follows from the answer, as each phone hears of it.
 */
async function recordDone(db: Db, reply: JobReply) {
  const job = await getJob(reply.jobId, db);
  if (!job) return;
  const by = reply.contractor || job.contractorName;
  const day = reply.at.slice(0, 10);
  const said = {
    happenedOn: isDay(day) ? day : todayIso(),
    note: `${jobTitle(job)} by ${by || 'contractor'}${reply.note ? ` — ${reply.note}` : ''}`,
  };
  const record = {
    ...said,
    kind: taskOf(job.task).event,
    product: detailsOf(job).product || null,
    details: JSON.stringify({ jobId: job.id, by } satisfies FieldEventDetails),
    createdAt: reply.at,
  };
  const done = (await repliesFor(job.id, db)).filter(({ status }) => status === 'done');
  const before = isToLast(job, reply) ? done.filter((other) => other.id !== reply.id && isToLast(job, other)) : [];
  for (const fieldId of fieldIdsOf(job)) {
    const idOf = ({ id }: JobReply) => `job-${job.id}-${fieldId}${id === done[0]!.id ? '' : `-${id}`}`;
    if (!(await updateAll(db, 'field_events', before.map(idOf), said)))
      await insertIfNew(db, 'field_events', { ...record, id: idOf(reply), fieldId });
  }
}
