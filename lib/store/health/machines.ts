import { addDays, isDay, todayIso } from '@/lib/base/days';
import { save, select, type Db } from '@/lib/store/db';
import { id, nowIso } from '@/lib/store/ids';
import { insert } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';

export type MachineJobRecord = Row<'machine_jobs'>;

type NewJob = Pick<MachineJobRecord, 'machine' | 'job' | 'doneOn'> & { id?: string; nextDue?: string | null };

/** Records a service or a job done on a machine. */
export const addMachineJob = (job: NewJob, open?: Db) =>
  save(async (db) => {
    await insert(db, 'machine_jobs', { id: id(), ...job, createdAt: nowIso() });
  }, open);

/** The latest done first. */
export const listMachineJobs = (open?: Db) =>
  select<MachineJobRecord>(open, 'SELECT * FROM machine_jobs ORDER BY doneOn DESC, createdAt DESC');

/** Each machine's latest job, which says when it is due again. */
export function latestJobs(latestFirst: readonly MachineJobRecord[]) {
  const latest = new Map<string, MachineJobRecord>();
  for (const job of latestFirst) if (isDay(job.doneOn) && !latest.has(job.machine)) latest.set(job.machine, job);
  return [...latest.values()];
}

/** The machines whose next service falls within so many days or is overdue, each by its latest job. */
export async function dueMachineJobs(days = 14): Promise<MachineJobRecord[]> {
  const until = addDays(todayIso(), days);
  return latestJobs(await listMachineJobs()).filter(({ nextDue }) => isDay(nextDue) && nextDue <= until);
}
