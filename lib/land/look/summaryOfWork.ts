import { addDays } from '@/lib/base/days';
import { kindText } from '@/lib/land/field/fieldHistory';
import { amountText, detailWords, type FieldEvent } from '@/lib/store/land/fieldEvents';
import { detailsOf, fieldIdsOf, type FieldJob } from '@/lib/store/land/fieldJobs';
import { nameLeftIn } from '@/lib/store/land/fields';
import { jobTitle } from '@/lib/store/land/jobMessage';
import { REPLY_LABEL, type JobReply } from '@/lib/store/land/jobReplies';
import { getBill } from '@/lib/store/money/bills';

/** What a field or building is called, by its id. */
export type NameOf = (id: string) => string;

/** The field records of the last two years, the newest first; what a record lacks is left out of it. */
export function recordSummary(events: readonly FieldEvent[], nameOf: NameOf, today: string) {
  const since = addDays(today, -730);
  return events
    .filter(({ kind, happenedOn }) => kind !== 'planned' && happenedOn >= since)
    .slice(0, 300)
    .map((event) => {
      const { rate, operator, reason } = detailWords(event);
      return {
        field: nameLeftIn(event) || nameOf(event.fieldId),
        what: kindText(event),
        on: event.happenedOn,
        crop: event.crop || undefined,
        product: event.product || undefined,
        amount: amountText(event) || undefined,
        rate: rate || undefined,
        who: operator || undefined,
        why: reason || undefined,
        note: event.note || undefined,
      };
    });
}

/** A contractor's job, what he says of it, and what it cost. */
export async function jobSummary(job: FieldJob, nameOf: NameOf, reply?: JobReply) {
  const { billId, price } = detailsOf(job);
  const bill = billId ? await getBill(billId).catch(() => null) : null;
  return {
    ref: job.ref,
    job: jobTitle(job),
    fields: fieldIdsOf(job).map(nameOf),
    contractor: job.contractorName,
    sent: job.sentAt?.slice(0, 10) || 'not sent',
    contractorSays: reply ? REPLY_LABEL[reply.status] : null,
    agreed: price || null,
    billed: bill ? `£${bill.amount ?? '?'}${bill.paid ? ' (paid)' : ''}` : null,
  };
}
