import { save, select, write, type Db } from '@/lib/store/db';
import { id, nowIso } from '@/lib/store/ids';
import { forgetRow, insert, update } from '@/lib/store/rows';
import type { Row } from '@/lib/store/schema';

export type JobRateRecord = Row<'job_rates'>;
type JobRate = { description: string; rate: number; unit: string; vatRate?: number | null };

/** Those last put on an invoice first. */
export const listJobRates = (open?: Db) =>
  select<JobRateRecord>(open, 'SELECT * FROM job_rates ORDER BY lastUsedAt DESC, description');

const tidy = ({ description, rate, unit, vatRate }: JobRate) => ({
  description: description.trim(),
  rate,
  unit: unit.trim(),
  vatRate: vatRate ?? null,
});

export const addJobRate = (rate: JobRate, open?: Db) =>
  save(async (db) => {
    await insert(db, 'job_rates', { ...tidy(rate), id: id(), createdAt: nowIso() });
  }, open);

export const updateJobRate = (rateId: string, rate: JobRate, open?: Db) =>
  save(async (db) => {
    const changed = tidy(rate);
    await update(db, 'job_rates', rateId, { ...changed, unit: changed.unit || 'hour' });
  }, open);

export const setJobRateVat = (rateId: string, vatRate: number | null, open?: Db) =>
  write((db) => update(db, 'job_rates', rateId, { vatRate }), open);

/** Notes that a rate was just put on an invoice. */
export const touchJobRate = (rateId: string, open?: Db) =>
  write((db) => update(db, 'job_rates', rateId, { lastUsedAt: nowIso() }), open);

export const deleteJobRate = (rateId: string, open?: Db) => save((db) => forgetRow('job_rates', rateId, db), open);
export { deleteJobRate as forgetJobRate };
