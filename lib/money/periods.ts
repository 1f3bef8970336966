import { addDays, addMonths, daysInMonth, MONTHS } from '@/lib/base/days';
import { dayAndYear } from '@/lib/base/when';
import type { YearEnd } from '@/lib/store/money/vatAndYearEnd';

/** A span of days that the books are shown for, both ends included. */
export type BooksPeriod = { key: string; label: string; from: string; to: string };

/** 5 April (tax year), 31 March, 28/29 February */
export function yearEndLabel(choice: YearEnd) {
  if (choice === 'tax') return '5 April (tax year)';
  const month = Number(choice);
  return `${month === 2 ? '28/29' : daysInMonth(2001, month)} ${MONTHS[month - 1]}`;
}

/** The usual ones first. */
export const YEAR_END_CHOICES = ['tax', '03', '06', '09', '12', '01', '02', '04', '05', '07', '08', '10', '11'].map(
  (key) => ({ key, label: yearEndLabel(key) }),
);

const lastDayOf = (year: number, yearEnd: YearEnd) =>
  yearEnd === 'tax' ? `${year}-04-05` : `${year}-${yearEnd}-${daysInMonth(year, Number(yearEnd))}`;

/** The accounting year that ends in a calendar year. */
const yearTo = (year: number, yearEnd: YearEnd) => ({
  from: addDays(lastDayOf(year - 1, yearEnd), 1),
  to: lastDayOf(year, yearEnd),
});

/** The calendar year in which the accounting year of a day ends. */
function endingYear(day: string, yearEnd: YearEnd) {
  const year = Number(day.slice(0, 4));
  return day <= lastDayOf(year, yearEnd) ? year : year + 1;
}

/** 24/25 */
const taxYear = (end: number) => [end - 1, end].map((year) => String(year).slice(2)).join('/');

/** This accounting year and the last one. */
function thisAndLast(today: string, yearEnd: YearEnd): [BooksPeriod, BooksPeriod] {
  const end = endingYear(today, yearEnd);
  const [current, last] = [yearTo(end, yearEnd), yearTo(end - 1, yearEnd)];
  return yearEnd === 'tax'
    ? [
        { key: 'thisTaxYear', label: `This tax year (${taxYear(end)})`, ...current },
        { key: 'lastTaxYear', label: `Last tax year (${taxYear(end - 1)})`, ...last },
      ]
    : [
        { key: 'thisFarmYear', label: `This farm year (to ${dayAndYear(current.to)})`, ...current },
        { key: 'lastFarmYear', label: `Last farm year (to ${dayAndYear(last.to)})`, ...last },
      ];
}

/** The periods that the books can be shown for; the first is the current accounting year. */
export function periods(moment = new Date(), yearEnd: YearEnd = 'tax'): [BooksPeriod, ...BooksPeriod[]] {
  const today = moment.toISOString().slice(0, 10);
  const twelve = { key: 'twelve', label: 'Last 12 months', from: addDays(addMonths(today, -12), 1), to: today };
  const taxYears = thisAndLast(today, 'tax');
  return yearEnd === 'tax' ? [...taxYears, twelve] : [...thisAndLast(today, yearEnd), ...taxYears, twelve];
}

/** The current accounting year and so many before it, the latest first. */
export function farmYears(moment = new Date(), yearEnd: YearEnd = 'tax', count = 3): [BooksPeriod, ...BooksPeriod[]] {
  const [current] = periods(moment, yearEnd);
  const end = Number(current.to.slice(0, 4));
  const earlier = Array.from({ length: count }, (_, i) => {
    const year = yearTo(end - 1 - i, yearEnd);
    const label = yearEnd === 'tax' ? `Tax year ${taxYear(end - 1 - i)}` : `Year to ${dayAndYear(year.to)}`;
    return { key: `y${year.to}`, label, ...year };
  });
  return [current, ...earlier];
}
