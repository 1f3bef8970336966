/** Days are "YYYY-MM-DD" text and all sums run on the UTC calendar, so no time zone or clock change moves them. */

export const MONTHS = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
] as const;
export const SHORT_MONTHS = [
  'Jan',
  'Feb',
  'Mar',
  'Apr',
  'May',
  'Jun',
  'Jul',
  'Aug',
  'Sep',
  'Oct',
  'Nov',
  'Dec',
] as const;
export const WEEKDAYS = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'] as const;
export const SHORT_WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'] as const;

const DAY_MS = 86_400_000;
const asDay = (ms: number) => new Date(ms).toISOString().slice(0, 10);

/** The UTC day of a moment, which the records go by. */
export const utcDay = (moment: Date) => asDay(moment.getTime());

export const todayIso = () => utcDay(new Date());

/** The day where the farmer stands: in summer it begins an hour before the UTC day that the records go by. */
export const todayHere = () => localDay(new Date());

/** The phone's own calendar day of a moment. */
export const localDay = (moment: Date) => asDay(Date.UTC(moment.getFullYear(), moment.getMonth(), moment.getDate()));

/** How many years back a form lets a day be picked. */
export const YEARS_BACK = 12;

const MONTH_DAYS = [31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31];

/** How many days a month has, counted from 1 for January; none where there is no such month. */
export function daysInMonth(year: number, month: number) {
  const isLeap = month === 2 && year % 4 === 0 && (year % 100 !== 0 || year % 400 === 0);
  return (MONTH_DAYS[month - 1] ?? 0) + Number(isLeap);
}

/** Whether a text is a day that the calendar has: "2025-02-30" isn't one. Lists ask this of thousands of animals. */
export function isDay(text: unknown): text is string {
  const parts = typeof text === 'string' ? /^(\d{4})-(\d\d)-(\d\d)$/.exec(text) : null;
  if (!parts) return false;
  const day = Number(parts[3]);
  return day > 0 && day <= daysInMonth(Number(parts[1]), Number(parts[2]));
}

export const addDays = (day: string, days: number) => asDay(Date.parse(day) + days * DAY_MS);

/** The Monday that a day's week begins on. */
export const mondayOf = (day: string) => addDays(day, -((new Date(day).getUTCDay() + 6) % 7));

/** A day that the target month lacks runs on into the next: 31 January and a month is 3 March. */
export function addMonths(day: string, months: number) {
  const date = new Date(day);
  date.setUTCMonth(date.getUTCMonth() + months);
  return date.toISOString().slice(0, 10);
}

/** Whole days from one day to another, negative when the second comes first. */
export const daysBetween = (from: string, to: string) => Math.round((Date.parse(to) - Date.parse(from)) / DAY_MS);
