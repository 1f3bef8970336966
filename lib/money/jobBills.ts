import { daysBetween } from '@/lib/base/days';
import { toIsoDay } from '@/lib/base/format';
import { wholePence } from '@/lib/base/money';
import { save, select, type Db } from '@/lib/store/db';
import { acres } from '@/lib/store/land/areaUnit';
import {
  areasOf,
  detailsOf,
  fieldIdsOf,
  getJob,
  listJobs,
  type FieldJob,
  type FieldJobDetails,
} from '@/lib/store/land/fieldJobs';
import { hectaresOf, listFields, type FieldRecord } from '@/lib/store/land/fields';
import { jobTitle } from '@/lib/store/land/jobMessage';
import { getBill, listBills, type BillRecord } from '@/lib/store/money/bills';
import { bookDay } from '@/lib/store/money/bookDay';
import { update } from '@/lib/store/rows';

/** Contractors' bills, and the jobs that the farm sent them which those pay for. */

/** Pounds for each acre, ha, hour, bale, load, tonne, t, metre or m. */
export type AgreedRate = { rate: number; per: string };

export type BillMatch = {
  job: FieldJob;
  fields: FieldRecord[];
  /** What the agreed rate comes to over the fields, in pounds; null where it isn't by area, or none is known. */
  expected: number | null;
  /** The agreed price as it was typed. */
  rateText: string | null;
};

const SAME_UNIT: Record<string, string> = { ac: 'acre', hectare: 'ha', hr: 'hour' };

/** The rate that an agreed price names: "about £35 per acre". */
export function rateOf(text?: string | null): AgreedRate | null {
  const rate =
    /£?\s*((?:\d[\d,]*)?\.?\d+)\s*(?:\/|per|\ban?\b|each)\s*(acre|ac|hectare|ha|hour|hr|bale|load|tonne|t|metre|m)\b/i;
  const [, pounds, unit] = rate.exec(text ?? '') ?? [];
  if (!pounds || !unit) return null;
  const per = unit.toLowerCase();
  return { rate: Number(pounds.replaceAll(',', '')), per: SAME_UNIT[per] ?? per };
}

const COMPANY_WORDS =
  /\b(ltd|limited|plc|llp|&|and|the|agricultural|agri|contracting|contractors?|services|farm|farming|partners?|bros?|brothers|sons?)\b/g;

/** The words that tell one firm from another. */
const firmWords = (name?: string | null) =>
  (name ?? '')
    .toLowerCase()
    .replace(/[^a-z0-9 &]/g, ' ')
    .replace(COMPANY_WORDS, ' ')
    .split(/\s+/)
    .filter((word) => word.length > 2);

/** Whether firms' names have a word in common. */
const sameFirm = (one: readonly string[], other: readonly string[]) => one.some((word) => other.includes(word));

/** A job's reference as a contractor may write it: J-0012, J 0012 or j0012. */
const asWritten = (ref: string) => new RegExp(`\\b${ref.replace(/[^\w-]/g, '\\$&').replace('-', '[- ]?')}\\b`, 'i');

const linkedBill = (job: FieldJob) => detailsOf(job).billId;

/** The bills that the farmer said are not for a job. */
const turnedDown = (job: Pick<FieldJob, 'details'>) => detailsOf(job).notBills ?? [];

/** A day as a number: every bill is weighed against every job, and reading days takes longest. */
const dayNumber = (day: string) => daysBetween('2000-01-01', day);

/** From the day a job was sent, in days: when its bill may come. */
const SOONEST = -3;
const LATEST = 183;

/** Finds for each bill the job that it most likely pays for. A job or bill that has been linked is out of it. */
export async function matchBills(given?: readonly BillRecord[]): Promise<Map<string, BillMatch>> {
  const [bills, jobs, fields] = await Promise.all([given ?? listBills(), listJobs(), listFields(true)]);
  const linked = await linkedBills(jobs);
  const open = jobs
    .filter((job) => job.sentAt && !linked.has(linkedBill(job) ?? ''))
    .map((job) => ({
      job,
      sentOn: dayNumber(toIsoDay(job.sentAt) ?? ''),
      ref: job.ref ? asWritten(job.ref) : null,
      firm: firmWords(job.contractorName),
      notBills: turnedDown(job),
    }));

  const matches = new Map<string, BillMatch>();
  for (const bill of bills) {
    if (linked.has(bill.id)) continue;
    const billedOn = dayNumber(bookDay(bill.billedOn, bill));
    const text = `${bill.reference ?? ''} ${bill.subject ?? ''}`;
    const names = [...firmWords(bill.payee), ...firmWords(bill.sender)];
    let best: { job: FieldJob; score: number } | undefined;
    for (const { job, sentOn, ref, firm, notBills } of open) {
      const days = billedOn - sentOn || 0; // as good as the same day where one of them doesn't read
      if (days < SOONEST || days > LATEST || notBills.includes(bill.id)) continue;
      // Two phones without signal may each have called a job J-0012: then it's the one of the firm that sent the bill.
      const likely = (ref?.test(text) ? 10 : 0) + (sameFirm(firm, names) ? 5 : 0);
      const score = likely - days / 60;
      if (likely && (!best || score > best.score)) best = { job, score };
    }
    if (best) matches.set(bill.id, matchOf(best.job, fields));
  }
  return matches;
}

/** The bills that are linked to a job and still there: the job of one that was deleted may be what the next bill is for. */
async function linkedBills(jobs: readonly FieldJob[]) {
  const ids = jobs.flatMap((job) => linkedBill(job) ?? []);
  const sql = 'SELECT id FROM bills WHERE id IN (SELECT value FROM json_each(?))';
  return new Set((await select<Pick<BillRecord, 'id'>>(undefined, sql, JSON.stringify(ids))).map(({ id }) => id));
}

function matchOf(job: FieldJob, known: readonly FieldRecord[]): BillMatch {
  const fields = fieldIdsOf(job).flatMap((fieldId) => known.find(({ id }) => id === fieldId) ?? []);
  const rateText = detailsOf(job).price ?? null;
  return { job, fields, expected: agreedAmount(rateText, hectaresOf(areasOf(job, fields))), rateText };
}

/** What an agreed price comes to over an area, in pounds; null where it isn't by area, or none is known. */
export function agreedAmount(price: string | null | undefined, ha: number) {
  const agreed = rateOf(price);
  const area = agreed?.per === 'acre' ? acres(ha) : agreed?.per === 'ha' ? ha : 0;
  return agreed && area ? wholePence(agreed.rate * area) : null;
}

/** How a bill without its VAT stands to what was agreed: "£15.21 more", or null where it matches. */
export function offAgreed(agreed: number, { amount, vat }: { amount: number; vat: number | null }) {
  const more = wholePence(amount - (vat ?? 0) - agreed);
  if (Math.abs(more) <= Math.max(5, agreed * 0.03)) return null;
  return `£${Math.abs(more).toFixed(2)} ${more > 0 ? 'more' : 'less'}`;
}

type Billed = Pick<BillRecord, 'id' | 'amount' | 'vat'>;

/** J-0012 · Slurry spreading · Top, Low · agreed about £741.32 — this bill matches before VAT */
export function checkLine({ job, fields, expected, rateText }: BillMatch, { amount, vat }: Omit<Billed, 'id'>) {
  const head = [job.ref || 'Job', jobTitle(job), fields.map(({ name }) => name).join(', ')].filter(Boolean).join(' · ');
  if (expected === null || amount === null) return rateText ? `${head} · agreed ${rateText}` : head;
  const agreed = `${head} · agreed about £${expected.toFixed(2)} — this bill`;
  const beforeVat = vat === null ? '' : ' before VAT';
  const difference = offAgreed(expected, { amount, vat });
  if (!difference) return `${agreed} matches${beforeVat}`;
  return `${agreed} is ${difference}${beforeVat || ' (if VAT is on top, that’s part of it)'}`;
}

/** The farmer says that a bill pays for the job. */
export const linkBill = ({ job }: BillMatch, { id, amount, vat }: Billed, open?: Db) =>
  changeDetails(job, () => ({ billId: id, billAmount: amount, billVat: vat }), open);

/** The farmer says that a bill isn't for the job: it won't be offered for it again. */
export const notThisJob = ({ job }: BillMatch, { id }: Pick<Billed, 'id'>, open?: Db) =>
  changeDetails(job, (stored) => ({ notBills: [...turnedDown(stored), id] }), open);

/** Changes some of a job's details as they are stored by now; a job that has been deleted meanwhile stays so. */
const changeDetails = ({ id }: FieldJob, change: (stored: FieldJob) => FieldJobDetails, open?: Db) =>
  save(async (db) => {
    const stored = await getJob(id, db);
    if (!stored) return;
    const details = { ...detailsOf(stored), ...change(stored) };
    await update(db, 'field_jobs', id, { details: JSON.stringify(details) });
  }, open);

/** The bill that was linked to a job; null without one, or when it is gone. */
export async function billForJob(job: FieldJob) {
  const billId = linkedBill(job);
  return billId ? getBill(billId) : null;
}
