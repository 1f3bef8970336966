import { waNumber } from '@/lib/base/phone';
import { Told } from '@/lib/device/dialogs';
import { openLink } from '@/lib/device/links';
import { shareText } from '@/lib/device/share';
import { agreedAmount } from '@/lib/money/jobBills';
import { save, type Db } from '@/lib/store/db';
import { nowIso } from '@/lib/store/ids';
import {
  detailsOf,
  fieldIdsOf,
  getJob,
  isSameContractor,
  nextJobRef,
  saveJob,
  sendings,
  type FieldJob,
  type JobSentVia,
} from '@/lib/store/land/fieldJobs';
import { hectaresOf, listFields } from '@/lib/store/land/fields';
import { jobMessage, jobTitle } from '@/lib/store/land/jobMessage';
import { withEdits, type JobEdits } from './jobEdits';
import { linkFor, tokenIn, type OutgoingJob, type TakePicture } from './jobLink';

type Sending = {
  via: JobSentVia;
  /** Of the job's page; null where it goes in words only. */
  link: string | null;
};

/** Gives the job its reference, the time at which it goes out and, if there is signal, its page. */
export async function prepareJob(outgoing: OutgoingJob, picture: TakePicture, signal?: AbortSignal) {
  const ref = outgoing.job.ref ?? (await nextJobRef());
  const ready = { ...outgoing, job: { ...outgoing.job, ref, sentAt: nowIso() } };
  return { ...ready, link: await linkFor(ready, picture, signal) };
}

/**
 * Keeps a job as sent: of one that is stored, only what was said here and how it went out. It counts as sent from before
 * the other app opens, which tells nobody what became of it.
 */
export const keepSent = (shown: FieldJob, edits: JobEdits, { via, link }: Sending, open?: Db) =>
  save(async (db) => {
    const stored = await getJob(shown.id, db);
    if (!stored && shown.createdAt)
      throw new Told('That job’s gone', 'It was deleted on another phone, so nothing was sent.');
    const job = withEdits(stored ?? shown, edits);
    const isHis = !stored || isSameContractor(stored.contractorName, job.contractorName);
    return saveJob(
      {
        ...job,
        details: JSON.stringify({
          ...detailsOf(job),
          areas: await agreedAreas(job, db),
          earlier: stored ? sendings(stored) : undefined,
        }),
        ref: stored?.ref ?? shown.ref,
        shareToken: link ? tokenIn(link) : isHis ? job.shareToken : null,
        sentVia: via,
        sentAt: shown.sentAt,
        createdAt: stored?.createdAt ?? shown.sentAt,
      },
      db,
    );
  }, open);

const to = encodeURIComponent;

/** What a price by area was agreed for: the fields as they measure when the job goes out. */
async function agreedAreas(job: FieldJob, db: Db) {
  const ids = fieldIdsOf(job);
  const fields = (await listFields(true, 'field', db)).filter(({ id }) => ids.includes(id));
  if (agreedAmount(detailsOf(job).price, hectaresOf(fields)) === null) return undefined;
  return Object.fromEntries(fields.map(({ id, areaHa }) => [id, areaHa]));
}

/** Hands the message to the other app. It fails where that can't open, and gives false if the farmer closed its sheet. */
export async function passOn({ job, fields, farm, warnings }: OutgoingJob, { via, link }: Sending) {
  const text = jobMessage({ job, fields, farmName: farm, link, warnings });
  if (via === 'share') return shareText(text);
  const names = fields.map(({ name }) => name).join(', ');
  const subject = `Job: ${jobTitle(job)} – ${names} (${farm})`;
  await openLink(
    via === 'whatsapp'
      ? `https://wa.me/${waNumber(job.contractorPhone ?? '')}?text=${to(text)}`
      : `mailto:${to(job.contractorEmail?.trim() ?? '')}?subject=${to(subject)}&body=${to(text)}`,
  );
  return true;
}
