import { fieldIdsOf, type FieldJob } from '@/lib/store/land/fieldJobs';
import { jobTitle } from '@/lib/store/land/jobMessage';
import { REPLY_LABEL, type JobReply } from '@/lib/store/land/jobReplies';

/** A contractor's job in a list: what is to be done where, by whom, and how it stands. */
export function jobLines(job: FieldJob, places: readonly { id: string; name: string }[], reply?: JobReply) {
  const names = fieldIdsOf(job).map((id) => places.find((place) => place.id === id)?.name ?? '?');
  const state = reply ? REPLY_LABEL[reply.status] : job.sentAt ? 'Sent' : 'Not sent';
  return {
    title: [jobTitle(job), names.join(', ')].filter(Boolean).join(' · '),
    sub: [job.contractorName, state].filter(Boolean).join(' · '),
  };
}
