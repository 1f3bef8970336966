import { localDay, SHORT_WEEKDAYS } from '@/lib/base/days';
import { timeIn } from '@/lib/base/shape';
import { pastDay, shortDay } from '@/lib/base/when';
import { agreedAmount, offAgreed } from '@/lib/money/jobBills';
import { areaText } from '@/lib/store/land/areaUnit';
import type { FieldJob } from '@/lib/store/land/fieldJobs';
import { gateOf, hectaresOf, type FieldRecord } from '@/lib/store/land/fields';
import { isReplyOf, REPLY_LABEL, type JobReply } from '@/lib/store/land/jobReplies';
import type { JobTask } from '@/lib/store/land/jobTasks';
import type { BillRecord } from '@/lib/store/money/bills';
import { jobLines } from './jobLines';

export const namesOf = (fields: readonly FieldRecord[]) => fields.map(({ name }) => name).join(', ');

/** Top, Low · 24.7 ac (10.00 ha) */
export const fieldsLine = (fields: readonly FieldRecord[]) =>
  [namesOf(fields), areaText(hectaresOf(fields))].filter(Boolean).join(' · ');

/** The fields whose gates nobody has marked. */
export const gateless = (fields: readonly FieldRecord[]) => namesOf(fields.filter((field) => !gateOf(field)));

/** 4 Mar, 16:05; what the calendar doesn't have stays as it is. */
function momentOf(time: string) {
  if (!timeIn(time)) return time;
  const at = new Date(time);
  return `${shortDay(localDay(at))}, ${at.toTimeString().slice(0, 5)}`;
}

const tickOf = ({ status }: JobReply) => (status === 'done' ? '✓ ' : '');

const toldWhen = ({ at, note }: JobReply) =>
  [[SHORT_WEEKDAYS[new Date(at).getDay()], momentOf(at)].filter(Boolean).join(' '), note].filter(Boolean).join(' · ');

/**
 * How a job stands with its contractor: his latest answer, or when he was sent it. Then what was said last of it as it was
 * before that, perhaps by another: he may have done it all the same.
 */
export function answerLines(job: FieldJob, replies: readonly JobReply[]) {
  const reply = replies.findLast((one) => isReplyOf(job, one));
  const other = replies.findLast((one) => !isReplyOf(job, one));
  const nameOf = (name?: string | null) => name?.trim() || 'Contractor';
  const lines = reply
    ? [`${tickOf(reply)}${nameOf(job.contractorName)}: ${REPLY_LABEL[reply.status]}`, toldWhen(reply)]
    : [`Sent ${momentOf(job.sentAt!)}. Nothing back yet.`];
  if (other) {
    const who = nameOf(other.contractor || job.contractorName);
    lines.push(`${who} had it before: ${REPLY_LABEL[other.status]} · ${toldWhen(other)}`);
  }
  return { lines, isDone: reply?.status === 'done' };
}

/** The bill for a job, and how it stands to the price that was agreed for those fields. */
export function billLines(
  { amount, vat, paid, payee }: Pick<BillRecord, 'amount' | 'vat' | 'paid' | 'payee'>,
  price: string | undefined,
  fields: readonly Pick<FieldRecord, 'areaHa'>[],
) {
  const billed = `Billed${amount === null ? '' : ` £${amount.toFixed(2)}`}${paid ? ' · paid' : ''}`;
  const agreed = agreedAmount(price, hectaresOf(fields));
  if (agreed === null || amount === null) return [billed, `From ${payee}`];
  const beforeVat = vat === null ? '' : ' before VAT';
  return [
    billed,
    `Agreed about £${agreed.toFixed(2)}${beforeVat} · ${offAgreed(agreed, { amount, vat }) ?? 'matches'}`,
  ];
}

/** A job as the list of all jobs shows it. */
export function listedJob(job: FieldJob, fields: readonly FieldRecord[], reply?: JobReply) {
  const sentAt = timeIn(job.sentAt);
  const sent = sentAt ? pastDay(localDay(new Date(sentAt))) : job.sentAt || 'Not sent';
  return {
    title: jobLines(job, fields).title,
    sub: [job.contractorName?.trim(), sent].filter(Boolean).join(' · '),
    state: reply ? tickOf(reply) + REPLY_LABEL[reply.status] : job.sentAt ? 'Sent' : null,
  };
}

const EXAMPLES: { [Task in JobTask]?: string } = {
  silage: 'First cut, clamp at the yard',
  baling: 'Round bales, net wrap, leave in the field',
  slurry: '2,500 gallons an acre, trailing shoe',
  muck: 'About 10 tonnes an acre',
  fertiliser: '34.5% N, 1 bag an acre',
  spraying: 'Product, rate per hectare, water volume',
  hedge: 'Both sides, a hand’s width above last year’s cut',
  topping: 'Thistles and rushes, 4 inches',
  drilling: 'Variety and seed rate',
  reseeding: 'Seed mix and rate',
};

/** What a farmer may say of such a job. */
export const exampleFor = (task: JobTask) => EXAMPLES[task] ?? 'Say what you want doing';
