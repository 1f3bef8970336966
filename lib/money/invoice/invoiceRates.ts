import { unitFor, unitLabel } from '@/lib/base/format';
import { readAmount } from '@/lib/base/readNumber';
import type { Words } from '@/lib/device/dialogs';
import type { JobRateRecord } from '@/lib/store/land/jobRates';
import { isMeasured, rateText, type InvoiceLineDraft } from './invoiceLines';

/** A saved job as it is typed. */
export type RateForm = Record<'job' | 'rate' | 'unit' | 'vat', string>;

export type RatePicking = {
  /** The line that a saved job is being picked for, by its place. */
  pickingFor?: number;
  /** What a tap on a saved job does. */
  tap: 'pick' | 'edit' | 'bin';
  /** The saved job that was picked, and how many of it. */
  rate?: JobRateRecord;
  howMany: string;
  /** The form of a new job, or of the one being changed, is open. */
  rateOpen: boolean;
  changing?: string;
  rateForm: RateForm;
  /** The line whose job was last saved for next time, by its place. */
  savedFrom?: number;
};

const NO_RATE: RateForm = { job: '', rate: '', unit: 'hour', vat: '' };

/** No saved job is being picked. */
export const CLOSED = { pickingFor: undefined, tap: 'pick', rate: undefined, howMany: '' } as const;

export const NO_RATES: RatePicking = { ...CLOSED, rateOpen: false, rateForm: NO_RATE };

export const closeRateForm = (vat: string) => ({
  rateOpen: false,
  changing: undefined,
  rateForm: { ...NO_RATE, vat },
});

/** Opens the list for a line; without a saved job, the form of a new one. A form left open for another line is closed. */
export const pickFor = ({ rateOpen }: RatePicking, line: number, hasRates: boolean, vat: string) => ({
  ...(rateOpen && closeRateForm(vat)),
  ...CLOSED,
  pickingFor: line,
  ...(!hasRates && { rateOpen: true }),
});

export const changeRate = (rate: JobRateRecord) => ({
  tap: 'pick' as const,
  rateOpen: true,
  changing: rate.id,
  rateForm: {
    job: rate.description,
    rate: String(rate.rate),
    unit: unitFor(rate.unit)?.id ?? 'hour',
    vat: pctText(rate.vatRate),
  },
});

const pctText = (pct: number | null) => (pct === null ? '' : String(pct));

export const whatRateLacks = ({ job, rate }: RateForm): Words | null =>
  job.trim() && readAmount(rate) > 0 ? null : ['Two things needed', 'Name the job and give the rate.'];

export const rateToSave = ({ job, rate, unit, vat }: RateForm) => ({
  description: job,
  rate: readAmount(rate),
  unit: unit || 'hour',
  vatRate: readAmount(vat) || null,
});

/** What a saved job puts on a line. */
export const onLine = (rate: JobRateRecord, howMany: number) => ({
  description: rate.description,
  qty: String(howMany),
  unit: unitFor(rate.unit)?.id ?? rate.unit,
  rate: rateText(rate.rate),
  amount: '',
  vatPct: rate.vatRate ? String(rate.vatRate) : '',
  rateId: rate.id,
  measuring: false,
});

/** Whether a typed line can become a saved job: it is whole, and there is none of that name. */
export const isNewJob = ({ rateId, description, rate, unit }: InvoiceLineDraft, rates: readonly JobRateRecord[]) => {
  const job = description.trim().toLowerCase();
  const isWhole = !rateId && job !== '' && readAmount(rate) > 0 && unit !== '';
  return isWhole && !rates.some((saved) => saved.description.trim().toLowerCase() === job);
};

/** Nothing stands on it yet that would be charged or printed. */
export const isBlank = (line: InvoiceLineDraft) => !line.description.trim() && !line.amount.trim() && !isMeasured(line);

const COUNTED = ['hour', 'day', 'bale', 'load', 'mile', 'lot'];

/** "How many hours?", "How many ha?" */
export const howMany = ({ unit }: Pick<JobRateRecord, 'unit'>) =>
  `How many ${unitLabel(unit)}${COUNTED.includes(unitFor(unit)?.id ?? '') ? 's' : ''}?`;
