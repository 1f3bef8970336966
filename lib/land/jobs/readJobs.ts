import { syncNow } from '@/lib/link/sync/sync';
import { billForJob } from '@/lib/money/jobBills';
import { fieldIdsOf, getJob, listJobs, recentContractors, sender } from '@/lib/store/land/fieldJobs';
import { listFields } from '@/lib/store/land/fields';
import { latestReplies, repliesFor } from '@/lib/store/land/jobReplies';

/** What a job is put together from. */
export async function readForJob() {
  const [fields, from, contractors] = await Promise.all([listFields(), sender(), recentContractors()]);
  return { fields, from, contractors };
}
export type ForJob = Awaited<ReturnType<typeof readForJob>>;

/** A job with what came of it; null where there is none. */
export async function readJob(id: string) {
  const job = await getJob(id);
  if (!job) return null;
  const [known, replies, bill] = await Promise.all([
    readForJob(),
    repliesFor(id),
    billForJob(job).catch(() => null), // the job is what counts
  ]);
  return { job, replies, bill, ...known };
}
export type ReadJob = NonNullable<Awaited<ReturnType<typeof readJob>>>;

/** All jobs, the newest first, with the fields that they name. */
export async function readJobs() {
  const [jobs, fields, replies] = await Promise.all([listJobs(), listFields(true), latestReplies()]);
  const byId = new Map(fields.map((field) => [field.id, field]));
  return jobs.map((job) => ({
    job,
    fields: fieldIdsOf(job).flatMap((id) => byId.get(id) ?? []),
    reply: replies.get(job.id),
  }));
}
export type ListedJob = Awaited<ReturnType<typeof readJobs>>[number];

/** Contractors answer on the service host, whose news come with a sync; screens follow what it brings. */
export const fetchAnswers = () => void syncNow().catch(() => {});
