import { isDay } from '@/lib/base/days';
import { shortDay, shortWeekday } from '@/lib/base/when';
import { acres } from './areaUnit';
import { detailsOf, type FieldJob } from './fieldJobs';
import { hectaresOf, type FieldRecord } from './fields';
import { hazardsOf } from './hazards';
import { taskOf } from './jobTasks';

/** How a contractor's job is put into words. */

export function jobTitle(job: Pick<FieldJob, 'task' | 'details'>) {
  const { typed, what } = detailsOf(job);
  const [line = ''] = typed
    ? String(what ?? '')
        .trim()
        .split(/\s*\n/)
    : [];
  if (!line) return taskOf(job.task).label;
  return line.length > 60 ? `${line.slice(0, 57)}…` : line;
}

/** Tue 4 Mar */
const longDay = (day: string) => `${shortWeekday(day)} ${shortDay(day)}`;

export function whenText(from?: string | null, to?: string | null) {
  const start = isDay(from) ? longDay(from) : null;
  const end = isDay(to) ? longDay(to) : null;
  if (!start && !end) return 'When suits — please let me know';
  if (start && (!end || from === to)) return start;
  return `Any day ${start ?? end} – ${end}`;
}

type Message = {
  job: FieldJob;
  fields: readonly FieldRecord[];
  farmName: string;
  /** The job's own page; without one the words carry the whole job. */
  link?: string | null;
  warnings?: readonly string[];
};

export function jobMessage({ job, fields, farmName, link, warnings = [] }: Message) {
  const details = detailsOf(job);
  const { label } = taskOf(job.task);
  const ha = hectaresOf(fields);
  const ac = acres(ha).toFixed(1);
  const ref = job.ref ? ` · ref ${job.ref}` : '';
  const [only] = fields;
  const count = `${fields.length} fields`;

  if (link) {
    const words = details.typed ? details.what || label : label;
    const where = only && fields.length === 1 ? only.name : count;
    return [
      `🚜 Job from ${farmName}${ref}`,
      `${words} – ${where}${ha ? `, ${ac} ac` : ''}`,
      `Map and details: ${link}`,
    ].join('\n');
  }

  const { typed, what, fence, price, notes, contactName, contactPhone } = details;
  const size = ha ? ` – ${fields.length > 1 ? `${count}, ` : ''}${ac} ac / ${ha.toFixed(2)} ha` : '';
  const gate = fields.find(({ gateLat, gateLng }) => gateLat !== null && gateLng !== null);
  const hazards = fields.flatMap((field) =>
    hazardsOf(field).map((hazard) => `- ${fields.length > 1 ? `${field.name}: ` : ''}${hazard}`),
  );
  return [
    `🚜 JOB from ${farmName}${ref}`,
    typed ? `WHAT: ${what || label}` : `WHAT: ${label}${what ? ` – ${what}` : ''}`,
    fence && `FENCE: ${fence}`,
    only && `WHERE: ${fields.map(({ name }) => name).join(', ')}${size}`,
    `WHEN: ${whenText(job.dueFrom, job.dueTo)}`,
    gate && `GATE: ${mapLink(gate.gateLat!, gate.gateLng!)}`,
    ...(hazards.length ? ['⚠️ WATCH OUT:', ...hazards] : []),
    ...(warnings.length ? ['RULES:', ...warnings.map((warning) => `- ${warning}`)] : []),
    price && `PRICE: ${price}${job.ref ? ` – please put ref ${job.ref} on the invoice` : ''}`,
    notes && `NOTES: ${notes}`,
    contactPhone && `ON THE DAY: ${contactName ? `${contactName} ` : ''}${contactPhone}`,
  ]
    .filter(Boolean)
    .join('\n');
}

export const mapLink = (lat: number, lng: number) =>
  `https://www.google.com/maps/search/?api=1&query=${lat.toFixed(5)},${lng.toFixed(5)}`;
