import { addDays, addMonths, daysBetween, mondayOf } from '@/lib/base/days';
import { groupBy } from '@/lib/base/groupBy';
import { dayInFull, monthInFull, weekdayAndDate } from '@/lib/base/when';
import { save, type Db } from '@/lib/store/db';
import { addRota, rotaForMonth, type RotaDay } from '@/lib/store/staff/rota';
import { activeWorkers, welcomeBack } from '@/lib/store/staff/workers';

/** Months are YYYY-MM text. */

/** Who is down in a month, and whom the farmer may put down. */
export async function readRota(month: string) {
  const [entries, workers] = await Promise.all([
    rotaForMonth(Number(month.slice(0, 4)), Number(month.slice(5)) - 1),
    activeWorkers(),
  ]);
  return { entries, workers, days: groupBy(entries, ({ onDate }) => onDate) };
}

/** Puts a worker down for a day. */
export const putOnRota = (entry: { worker: string; onDate: string; job: string }, open?: Db) =>
  save(async (db) => {
    await addRota(entry, db);
    await welcomeBack(entry.worker.trim(), db);
  }, open);

/** The month so many months on. */
export const monthAfter = (month: string, months: number) => addMonths(`${month}-01`, months).slice(0, 7);

/** The weeks of a month from Monday to Sunday, each of seven days; null for those of other months. */
export function weeksOf(month: string): (string | null)[][] {
  const monday = mondayOf(`${month}-01`);
  const days = daysBetween(monday, `${monthAfter(month, 1)}-01`);
  return Array.from({ length: Math.ceil(days / 7) }, (_, week) =>
    Array.from({ length: 7 }, (_, weekday) => {
      const day = addDays(monday, 7 * week + weekday);
      return day.startsWith(month) ? day : null;
    }),
  );
}

/** Whether the hours of everyone who is down for a day are in. */
export const allLogged = (entries: readonly RotaDay[]) => entries.every(({ workedHours }) => workedHours !== null);

/** A day of the calendar as it is spoken. */
export function spokenDay(day: string, entries: readonly RotaDay[] = []) {
  if (!entries.length) return dayInFull(day);
  return `${dayInFull(day)}, ${entries.length} on, hours ${allLogged(entries) ? 'logged' : 'not in'}`;
}

/** A month's rota as a text to send. */
export function rotaMessage(entries: readonly RotaDay[], month: string) {
  const label = monthInFull(month);
  if (!entries.length) return `Rota for ${label} — nobody down yet.`;
  const days = [...groupBy(entries, ({ onDate }) => onDate)].sort(([a], [b]) => (a < b ? -1 : 1));
  return [
    `Rota — ${label}`,
    '',
    ...days.map(([day, on]) => `${weekdayAndDate(day)}  ${on.map(named).join(', ')}`),
  ].join('\n');
}

const named = ({ worker, job }: RotaDay) => (job ? `${worker} (${job})` : worker);
