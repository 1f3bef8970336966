import { isDay } from '@/lib/base/days';
import { fmtCount } from '@/lib/base/format';
import { groupBy } from '@/lib/base/groupBy';
import { monthInFull } from '@/lib/base/when';
import type { ShiftRecord } from '@/lib/store/staff/shifts';
import { addUp, fmtHours, fmtWages, wageOf } from './figures';

/** What some shifts come to. */
export type Sums = {
  hours: number;
  /** In pounds, of the shifts that have a rate. */
  wages: number;
  hasRate: boolean;
};

/** The shifts of one month, the latest day first. */
export type MonthSheet = Sums & {
  /** YYYY-MM */
  key: string;
  /** September 2026 */
  label: string;
  rows: ShiftRecord[];
};

export function sumsOf(shifts: readonly ShiftRecord[]): Sums {
  const wages = shifts.map(wageOf);
  return {
    hours: addUp(shifts.map(({ hours }) => hours)),
    wages: addUp(wages),
    hasRate: wages.some((wage) => wage !== null),
  };
}

/** Files shifts by month, the latest first. */
export const byMonth = (shifts: readonly ShiftRecord[]): MonthSheet[] =>
  [
    ...groupBy(
      shifts.filter(({ workedOn }) => workedOn),
      ({ workedOn }) => workedOn.slice(0, 7),
    ),
  ]
    .sort(([a], [b]) => (a < b ? 1 : -1))
    .map(([key, rows]) => ({ key, label: labelOf(key), rows: rows.sort(latestFirst), ...sumsOf(rows) }));

const labelOf = (key: string) => (isDay(`${key}-01`) ? monthInFull(key) : key);

const latestFirst = (a: ShiftRecord, b: ShiftRecord) =>
  a.workedOn === b.workedOn ? 0 : a.workedOn < b.workedOn ? 1 : -1;

/** £558.25, or a dash where no rate was said. */
export const wagesLine = ({ wages, hasRate }: Sums) => (hasRate ? fmtWages(wages) : '—');

/** 38.5 hours · 5 days: each shift counts as a day. */
export const monthLine = ({ hours, rows }: MonthSheet) => `${fmtHours(hours)} hours · ${fmtCount(rows.length, 'day')}`;

/** A month's wages as a text to send. */
export function statement({ label, rows, ...month }: MonthSheet) {
  const workers = [...groupBy(rows, ({ worker }) => worker)].map(([worker, shifts]) => {
    const { hours, wages } = sumsOf(shifts);
    return `${worker}  ${fmtHours(hours)}h  ${wages > 0 ? fmtWages(wages) : '—'}`;
  });
  const total = `Total  ${fmtHours(month.hours)} hours${month.hasRate ? ` · ${fmtWages(month.wages)}` : ''}`;
  return [`Tavrel — wages for ${label}`, '', ...workers, '', total].join('\n');
}
