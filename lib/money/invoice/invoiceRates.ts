import { unitFor, unitLabel } from '@/lib/base/format';
import { isUnread, readAmount } from '@/lib/base/readNumber';
import type { Words } from '@/lib/device/dialogs';
import { UNREAD_SUM } from '@/lib/money/typedSum';
import type { JobRateRecord } from '@/lib/store/land/jobRates';
import type { VatScheme } from '@/lib/store/money/vatAndYearEnd';
import { isMeasured, isUnreadPct, pctUnder, rateText, type InvoiceLineDraft } from './invoiceLines';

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

/** The form of a new job, with what the farm's VAT scheme adds. */
export const openRateForm = (vat: string) => ({ ...closeRateForm(vat), rateOpen: true });

/** Opens the list for a line; without a saved job, the form of a new one. A form left open for another line is closed. */
export const pickFor = ({ rateOpen }: RatePicking, line: number, hasRates: boolean, vat: string) => ({
  ...(rateOpen && closeRateForm(vat)),
  ...CLOSED,
  pickingFor: line,
  ...(!hasRates && openRateForm(vat)),
});

export const changeRate = (rate: JobRateRecord, scheme: VatScheme) => ({
  tap: 'pick' as const,
  rateOpen: true,
  changing: rate.id,
  rateForm: {
    job: rate.description,
    rate: String(rate.rate),
    unit: unitFor(rate.unit)?.id ?? 'hour',
    vat: jobPct(rate, scheme),
  },
});

/** What a saved job adds under the farm's VAT scheme, as typed; it may have been saved under another. */
const jobPct = ({ vatRate }: JobRateRecord, scheme: VatScheme) => pctUnder(scheme, vatRate ? String(vatRate) : '');

/** The same, as the list of saved jobs says it. */
export function jobTax(rate: JobRateRecord, scheme: VatScheme) {
  const pct = scheme === 'none' ? '' : jobPct(rate, scheme);
  return pct ? `${pct}% VAT` : 'no VAT';
}

export function whatRateLacks({ job, rate, vat }: RateForm, scheme: VatScheme): Words | null {
  if (isUnread(rate)) return UNREAD_SUM;
  if (!job.trim() || readAmount(rate) <= 0) return ['Two things needed', 'Name the job and give the rate.'];
  return scheme !== 'none' && isUnreadPct(vat) ? ["That VAT didn't read", 'Put in just the number, like 20.'] : null;
}

export const rateToSave = ({ job, rate, unit, vat }: RateForm) => ({
  description: job,
  rate: readAmount(rate),
  unit: unit || 'hour',
  vatRate: readAmount(vat) || null,
});

/** What a saved job puts on a line. */
export const onLine = (rate: JobRateRecord, howMany: number, scheme: VatScheme) => ({
  description: rate.description,
  qty: String(howMany),
  unit: unitFor(rate.unit)?.id ?? rate.unit,
  rate: rateText(rate.rate),
  amount: '',
  vatPct: jobPct(rate, scheme),
  pctTyped: false,
  rateId: rate.id,
  measuring: false,
});

/** The saved jobs that get another percentage from an invoice with these lines. An emptied box says nothing of the job. */
export const jobsToRetax = (lines: readonly InvoiceLineDraft[]) =>
  lines.flatMap(({ description, rateId, pctTyped, vatPct }) =>
    rateId && pctTyped && description.trim() && vatPct.trim()
      ? [{ id: rateId, vatRate: readAmount(vatPct) || null }]
      : [],
  );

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
