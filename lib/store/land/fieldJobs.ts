import { isNumber, listOf, readList, readObject } from '@/lib/base/json';
import { save, select, selectOne, type Db } from '@/lib/store/db';
import { nowIso } from '@/lib/store/ids';
import { metasOrNone } from '@/lib/store/meta';
import { replace } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';
import type { FieldRecord } from './fields';
import type { JobTask } from './jobTasks';
import type { Point } from './outlines';

export type JobSentVia = 'whatsapp' | 'email' | 'share';

/** A job that a contractor is sent. */
export type FieldJob = Row<'field_jobs', { task: JobTask; sentVia: JobSentVia | null }>;

/** What `details` holds as JSON; other keys are kept as they are. */
export type FieldJobDetails = {
  /** The job is in the farmer's own words, which stand in `what`. */
  typed?: boolean;
  what?: string;
  product?: string;
  /** The fence to put up, in words and as lines on the map. */
  fence?: string;
  fenceLines?: Point[][];
  price?: string;
  /** The hectares that the price was agreed for, by the fields' ids. */
  areas?: { [fieldId: string]: number | null };
  notes?: string;
  /** Whom to ring on the day. */
  contactName?: string;
  contactPhone?: string;
  /** The bill for the job, and those that were ruled out. */
  billId?: string;
  billAmount?: number | null;
  billVat?: number | null;
  notBills?: string[];
  /** What was sent each time before: a job that is sent again is another one. */
  earlier?: SentJob[];
};

/** What a contractor was sent to do. Its details are no more than the words for that. */
export type SentJob = Pick<FieldJob, 'sentAt' | 'contractorName' | 'task' | 'fieldIds' | 'details'>;

export const fieldIdsOf = ({ fieldIds }: Pick<FieldJob, 'fieldIds'>) => readList<string>(fieldIds);

export const detailsOf = ({ details }: Pick<FieldJob, 'details'>) => readObject<FieldJobDetails>(details);

/** All that a job was sent for so far, the oldest first. */
export function sendings({ sentAt, contractorName, task, fieldIds, details }: SentJob): SentJob[] {
  const { earlier, typed, what, product } = detailsOf({ details });
  const said = JSON.stringify({ typed, what, product } satisfies FieldJobDetails);
  return [...(listOf(earlier) as SentJob[]), { sentAt, contractorName, task, fieldIds, details: said }];
}

/** What a job's fields measure. One that was deleted since counts as it was when the job was sent. */
export function areasOf(job: Pick<FieldJob, 'fieldIds' | 'details'>, known: readonly FieldRecord[]) {
  const { areas } = detailsOf(job);
  return fieldIdsOf(job).map((fieldId): Pick<FieldRecord, 'areaHa'> => {
    const sent = areas?.[fieldId];
    return known.find(({ id }) => id === fieldId) ?? { areaHa: isNumber(sent) ? sent : null };
  });
}

/** Contractors are told apart by their names. */
export const isSameContractor = (one?: string | null, other?: string | null) =>
  (one ?? '').trim().toLowerCase() === (other ?? '').trim().toLowerCase();

export const saveJob = (given: Omit<FieldJob, 'createdAt'> & { createdAt?: string | null }, open?: Db) =>
  save(async (db) => {
    const job: FieldJob = { ...given, createdAt: given.createdAt ?? nowIso() };
    await replace(db, 'field_jobs', job);
    return job;
  }, open);

/** The newest first. */
export const listJobs = (open?: Db) => select<FieldJob>(open, 'SELECT * FROM field_jobs ORDER BY createdAt DESC');

export const getJob = async (jobId: string, open?: Db) =>
  (await selectOne<FieldJob>(open, 'SELECT * FROM field_jobs WHERE id = ?', jobId)) ?? null;

/** J-0007 */
export const jobRef = (n: number) => `J-${String(n).padStart(4, '0')}`;

/** The next reference: past every one in use, also where another phone's jobs have made the numbers run ahead. */
export async function nextJobRef(open?: Db) {
  const jobs = await selectOne<{ count: number; highest: number | null }>(
    open,
    `SELECT COUNT(*) AS count, MAX(CAST(SUBSTR(ref, 3) AS INTEGER)) AS highest FROM field_jobs`,
  );
  return jobRef(Math.max(jobs?.count ?? 0, jobs?.highest ?? 0) + 1);
}

export type Contractor = { name: string; phone: string | null; email: string | null };

/** The last 8 contractors, each as on the newest job. */
export async function recentContractors(open?: Db): Promise<Contractor[]> {
  const jobs = await select<Contractor>(
    open,
    `SELECT TRIM(contractorName) AS name, contractorPhone AS phone, contractorEmail AS email FROM field_jobs
     WHERE TRIM(contractorName) <> '' ORDER BY createdAt DESC`,
  );
  const found = new Map<string, Contractor>();
  for (const job of jobs) if (!found.has(job.name.toLowerCase())) found.set(job.name.toLowerCase(), job);
  return [...found.values()].slice(0, 8);
}

/** Whom a message to a contractor comes from. */
export async function sender(open?: Db) {
  const keys = ['tradingName', 'farmName', 'userName', 'userPhone'] as const;
  const { tradingName, farmName, userName, userPhone } = await metasOrNone(keys, open);
  return { farm: tradingName || farmName || userName || 'the farm', name: userName, phone: userPhone };
}
