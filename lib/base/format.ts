import { addDays, addMonths, isDay } from './days';

/** How days, money and quantities are written. Nothing here fails: what can't be read comes back as it came. */

/** A day as stored, or as typed in UK order; whether the calendar has it is for the caller to ask. */
function readDay(text: unknown) {
  const typed = String(text ?? '').trim();
  const [, storedYear, storedMonth, storedDay] = /^(\d{4})-(\d\d)-(\d\d)/.exec(typed) ?? [];
  if (storedYear && storedMonth && storedDay) return { year: storedYear, month: storedMonth, day: storedDay };
  const [, day, month, year] = /^(\d\d?)[/.-](\d\d?)[/.-](\d{4}|\d\d)$/.exec(typed) ?? [];
  if (!day || !month || !year) return null;
  return { year: year.padStart(4, '20'), month: month.padStart(2, '0'), day: day.padStart(2, '0') };
}

/** DD/MM/YYYY. Payment terms such as "30 days" are counted on from `base`, where it is given. */
export function fmtDate(text?: string | null, base?: string | null): string {
  const typed = (text ?? '').trim();
  const [, days] = /^(\d{1,3})\s*days?$/i.exec(typed) ?? [];
  if (days && base) return fmtDate(dayAfter(base, Number(days)) ?? typed);
  const read = readDay(typed);
  if (!read || !within(read.month, 12) || !within(read.day, 31)) return typed;
  return `${read.day}/${read.month}/${read.year}`;
}

/** A stored day as printed records have it, dd/mm/yy; any other text is empty. */
export const fmtShortDate = (text?: string | null) =>
  text && /^\d{4}-\d\d-\d\d/.test(text) ? `${text.slice(8, 10)}/${text.slice(5, 7)}/${text.slice(2, 4)}` : '';

const within = (text: string, most: number) => Number(text) >= 1 && Number(text) <= most;

/** The day so many days after a stored or typed one; a day past the month's end runs on into the next month. */
export function dayAfter(text: string | null | undefined, days: number) {
  const read = readDay(text);
  if (!read || !Number.isFinite(days)) return null;
  const month = addMonths(`${read.year}-01-01`, Number(read.month) - 1);
  return addDays(month, Number(read.day) - 1 + days);
}

/** The day to store for what was typed; null unless the calendar has it. */
export function toIsoDay(value: unknown) {
  const read = readDay(value);
  const day = read && `${read.year}-${read.month}-${read.day}`;
  return isDay(day) ? day : null;
}

/** A span of days, short: 03–14/03/2025. */
export function fmtRange(from?: string | null, to?: string | null) {
  const start = readDay(from);
  const end = readDay(to);
  if (!start) return end ? fmtDate(to) : from || to || '';
  if (!end) return fmtDate(from);
  const sameYear = start.year === end.year;
  const sameMonth = sameYear && start.month === end.month;
  if (sameMonth && start.day === end.day) return fmtDate(from);
  if (sameMonth) return `${start.day}–${fmtDate(to)}`;
  if (sameYear) return `${start.day}/${start.month}–${fmtDate(to)}`;
  return `${fmtDate(from)}–${fmtDate(to)}`;
}

/** £1,234.50; what is no number is £0.00. */
export function fmtMoney(amount?: number | string | null) {
  const pounds = Number(amount ?? 0);
  const text = Number.isFinite(pounds) ? fixed(pounds, 2) : '0.00';
  return text.startsWith('-') ? `−£${text.slice(1)}` : `£${text}`;
}

/** With thousands commas, and no minus sign on what rounds to nothing. */
function fixed(value: number, dp: number) {
  const text = value.toFixed(dp).replace(/\d+/, (whole) => whole.replace(/\B(?=(\d{3})+$)/g, ','));
  return /[1-9]/.test(text) ? text : text.replace('-', '');
}

/** With all decimals that it has, and at least so many. */
const exact = (value: number, least: number) => {
  const [, decimals = ''] = String(Number(value.toFixed(6))).split('.');
  return fixed(value, Math.max(least, decimals.length));
};

/** A rate keeps its tenths of a penny: £0.125 */
export const fmtRate = (pounds: number) => (pounds < 0 ? '−£' : '£') + exact(Math.abs(pounds), 2);

export type QuantityUnit = { id: string; label: string; dp: number };

export const UNITS: readonly QuantityUnit[] = [
  { id: 'ha', label: 'ha', dp: 2 },
  { id: 'ac', label: 'ac', dp: 2 },
  { id: 'hour', label: 'hour', dp: 2 },
  { id: 'day', label: 'day', dp: 1 },
  { id: 't', label: 't', dp: 2 },
  { id: 'm3', label: 'm³', dp: 1 },
  { id: 'bale', label: 'bale', dp: 0 },
  { id: 'load', label: 'load', dp: 0 },
  { id: 'km', label: 'km', dp: 1 },
  { id: 'mile', label: 'mile', dp: 1 },
  { id: 'each', label: 'each', dp: 0 },
  { id: 'lot', label: 'lot', dp: 0 },
];

const ALIASES = new Map([
  ['hectare', 'ha'],
  ['hectares', 'ha'],
  ['acre', 'ac'],
  ['acres', 'ac'],
  ['hr', 'hour'],
  ['hrs', 'hour'],
  ['hours', 'hour'],
  ['days', 'day'],
  ['tonne', 't'],
  ['tonnes', 't'],
  ['ton', 't'],
  ['tons', 't'],
  ['m³', 'm3'],
  ['cubic metre', 'm3'],
  ['bales', 'bale'],
  ['loads', 'load'],
  ['kms', 'km'],
  ['miles', 'mile'],
  ['item', 'each'],
  ['items', 'each'],
]);

export function unitFor(text?: string | null) {
  const name = (text ?? '').trim().toLowerCase();
  const wanted = ALIASES.get(name) ?? name;
  return UNITS.find(({ id }) => id === wanted);
}

export const unitLabel = (text?: string | null) => unitFor(text)?.label ?? (text ?? '').trim();

/** A quantity with its unit's decimal places; the unit itself isn't written. */
export function fmtQty(value?: number | string | null, unit?: string | null) {
  if (value == null || value === '' || !Number.isFinite(Number(value))) return '';
  return fixed(Number(value), unitFor(unit)?.dp ?? 2);
}

/** The same for a sum to be worked out from: a half load isn't rounded to a whole one. */
export const fmtExactQty = (value: number, unit?: string | null) => exact(value, unitFor(unit)?.dp ?? 2);

/** 1 bull, 2 bulls; `nouns` where it isn't the noun with an "s". */
export const fmtCount = (count: number, noun: string, nouns = `${noun}s`) => `${count} ${count === 1 ? noun : nouns}`;

export const fmtInvoiceNumber = (n: number) => `INV-${String(n).padStart(4, '0')}`;
