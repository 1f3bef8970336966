import { addDays, addMonths, MONTHS, todayHere } from '@/lib/base/days';
import { farmYears, type BooksPeriod } from '@/lib/money/periods';
import { getYearEnd } from '@/lib/store/money/vatAndYearEnd';

/** What is shown until another period is picked. */
export const LAST_12 = 'last12';

/** The periods that costings are made for: full months, and this accounting year and the last one out of `years`. */
export function costingPeriods(years: readonly BooksPeriod[], today = todayHere()): BooksPeriod[] {
  const thisMonth = `${today.slice(0, 7)}-01`;
  const to = addDays(thisMonth, -1);
  const months = (count: number) => ({ from: addMonths(thisMonth, -count), to });
  return [
    { key: 'lastMonth', label: MONTHS[Number(to.slice(5, 7)) - 1]!, ...months(1) },
    { key: 'last3', label: 'Last 3 months', ...months(3) },
    { key: LAST_12, label: 'Last 12 months', ...months(12) },
    ...years.slice(0, 2),
  ];
}

export const readPeriods = async () => costingPeriods(farmYears(new Date(), await getYearEnd()));

/** The period that was picked. Its key may be gone, as when another phone changed the farm's year end. */
export const periodOf = (periods: readonly BooksPeriod[], key: string) =>
  periods.find((period) => period.key === key) ?? periods.find((period) => period.key === LAST_12)!;
