import type { Farm } from '@/lib/link/actions';
import { atMost } from '@/lib/link/atMost';
import { farmCall } from '@/lib/link/call';
import { hostUrl } from '@/lib/link/request';
import { detailsOf, type FieldJob } from '@/lib/store/land/fieldJobs';
import { gateOf, type FieldRecord } from '@/lib/store/land/fields';
import { hazardsOf } from '@/lib/store/land/hazards';
import { jobTitle, whenText } from '@/lib/store/land/jobMessage';
import type { Point } from '@/lib/store/land/outlines';

declare module '@/lib/link/actions' {
  interface SyncActions {
    /** Puts a job on a page that its contractor opens without the app. Another contractor gets another page. */
    jobShare: {
      ask: Farm & { jobId: string; contractorName: string | null; image?: string; job: SharedJob };
      reply: { url?: string };
    };
  }
}

/** A job as its contractor reads it. */
export type SharedJob = {
  ref: string | null;
  /** By which the service host knows whether the job went out again without its page. */
  sentAt: string | null;
  farm: string;
  task: string;
  what: string;
  fields: { name: string; areaHa: number | null; gate: Point | null; hazards: string[] }[];
  when: string;
  rate?: string;
  warnings: readonly string[];
  notes?: string;
  contact: { name?: string; phone?: string };
  /** The first that is marked. */
  gate: Point | null;
};

/** A job with all that goes out with it. */
export type OutgoingJob = {
  job: FieldJob;
  fields: readonly FieldRecord[];
  farm: string;
  warnings: readonly string[];
};

export function sharedJob({ job, fields, farm, warnings }: OutgoingJob): SharedJob {
  const { typed, what, product, fence, price, notes, contactName, contactPhone } = detailsOf(job);
  const title = jobTitle(job);
  // Long words are cut short in the title, and a contractor must have them all.
  const words = typed ? [what?.trim() !== title && what, fence].filter(Boolean).join('\n') : null;
  return {
    ref: job.ref,
    sentAt: job.sentAt,
    farm,
    task: title,
    what: words ?? [what, product].filter(Boolean).join(' · '),
    fields: fields.map((field) => ({
      name: field.name,
      areaHa: field.areaHa,
      gate: gateOf(field),
      hazards: hazardsOf(field),
    })),
    when: whenText(job.dueFrom, job.dueTo),
    rate: price,
    warnings,
    notes,
    contact: { name: contactName, phone: contactPhone },
    gate: fields.map(gateOf).find(Boolean) ?? null,
  };
}

/** The farmer is waiting with a finger on the phone. */
const LONGEST = 30;
const WITH_PICTURE = 20;

/** Of the job on the map, as a data address. */
export type TakePicture = () => Promise<string | null | undefined>;

/**
 * Gets the job's page; null without signal or cloud backup. It has a picture of the map, unless that is too much for the
 * signal. A request that isn't waited for any more is ended: it could come late and put an old job over what was sent since.
 */
export async function linkFor(outgoing: OutgoingJob, picture: TakePicture, signal?: AbortSignal) {
  const { id, contractorName } = outgoing.job;
  const asked = async () => {
    const image = (await picture().catch(() => null)) || undefined;
    const page = { jobId: id, contractorName, job: sharedJob(outgoing) };
    const { url } = await farmCall('jobShare', { ...page, image }, { seconds: WITH_PICTURE, signal }).catch(() =>
      farmCall('jobShare', page, { seconds: LONGEST - WITH_PICTURE, signal }),
    );
    return url;
  };
  const url = await atMost(LONGEST, asked()).catch(() => null);
  return typeof url === 'string' && /^https?:\/\/.*\/./.test(url) ? url : null;
}

/** What the service host knows the page by. */
export const tokenIn = (link: string) => link.slice(link.lastIndexOf('/') + 1);

/** The page's whole address; in a browser the app's own server may stand for the service host. */
export const pageOf = (token: string) => (hostUrl('') || (globalThis.location?.origin ?? '')) + `/j/${token}`;
