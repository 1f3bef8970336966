import { addDays, isDay, SHORT_MONTHS, todayIso } from '@/lib/base/days';
import { pack, type ClosedPeriod, type MonthAndDay } from '@/lib/base/regions';
import type { FieldRecord } from './fields';
import type { JobTask } from './jobTasks';

const SPREAD: { [Task in JobTask]?: string } = { slurry: 'slurry', fertiliser: 'bagged nitrogen', muck: 'muck' };

/** Whether any day from one to another lies in a yearly window, which may run over the new year. */
export function overlapsClosed(from: string, to: string | null | undefined, start: MonthAndDay, end: MonthAndDay) {
  const [first, last] = [start, end].map(([month, day]) => month * 100 + day) as [number, number];
  let day = from;
  for (let walked = 0; walked < 400 && day <= (to || from); walked++, day = addDays(day, 1)) {
    const date = Number(day.slice(5, 7)) * 100 + Number(day.slice(8, 10));
    if (first > last ? date >= first || date <= last : date >= first && date <= last) return true;
  }
  return false;
}

type Land = Pick<FieldRecord, 'landUse' | 'soil'>;

/** The rules that a job may break on its days, and the distances to keep. */
export function jobWarnings(
  task: JobTask,
  from: string | null | undefined,
  to: string | null | undefined,
  fields: readonly Land[],
  today = todayIso(),
): string[] {
  const { hedgeBan, closedPeriods, buffers } = pack().land;
  const start = isDay(from) ? from : today;
  const end = isDay(to) ? to : start;
  const warnings: string[] = [];

  if (task === 'hedge' && overlapsClosed(start, end, hedgeBan.from, hedgeBan.to))
    warnings.push(
      `Hedge cutting isn’t allowed ${dayAndMonth(hedgeBan.from)} – ${dayAndMonth(hedgeBan.to)} (${hedgeBan.why}). The farmer is liable if a contractor cuts for him.`,
    );

  // Each kind of land has its own closed period: a sandy field mustn't hide that the clay field beside it is closed.
  const kinds = fields.length ? fields : [{ landUse: null, soil: null }];
  for (const period of new Set(kinds.map((land) => periodFor(task, land, closedPeriods)))) {
    if (!period) continue;
    const except = period.except?.year === Number(start.slice(0, 4)) ? period.except : undefined;
    const opens = except?.from ?? period.from;
    const closes = except?.to ?? period.to;
    if (!overlapsClosed(start, end, opens, closes)) continue;
    const land = `${period.land === 'tillage' ? 'tillage land' : 'grassland'}${period.light ? ' on sandy or shallow soil' : ''}`;
    warnings.push(
      `${period.under}${SPREAD[task]} can’t go on ${land} from ${dayAndMonth(opens)} to ${dayAndMonth(closes)}.`,
    );
  }

  if (task === 'slurry' || task === 'muck') warnings.push(buffers.spreading);
  if (task === 'fertiliser') warnings.push(buffers.fertiliser);
  if (task === 'spraying') warnings.push(buffers.spraying);
  return warnings;
}

function periodFor(task: JobTask, { landUse, soil }: Land, periods: readonly ClosedPeriod[]) {
  const land = landUse === 'crop' ? 'tillage' : 'grass';
  const fitting = periods.filter((period) => period.what === task && period.land === land);
  const light = /light|sandy|shallow/i.test(soil ?? '') && fitting.find((period) => period.light);
  return light || fitting.find((period) => !period.light);
}

/** 15 Oct */
const dayAndMonth = ([month, day]: MonthAndDay) => `${day} ${SHORT_MONTHS[month - 1]}`;
