import { SHORT_MONTHS } from '@/lib/base/days';
import { toIsoDay } from '@/lib/base/format';
import { POUND } from '@/lib/weighing/scales/frames';

/** How weigh heads and spreadsheets write weights and days. */

/** What a cell begins with, but for a day or a time. A comma is a decimal point, save in the 1,050 kg of a bull. */
export const numberIn = (cell = '') =>
  /^\d+[-/:.]\d+[-/:.]/.test(cell) ? NaN : parseFloat(cell.replace(/^1[.,'\s](?=\d{3}(?!\d))/, '1').replace(',', '.'));

export const isPounds = (text: string) => /lbs?(?![a-z])|pound/i.test(text);

/** A line's weight in kilos. Its unit stands behind it, in a cell of its own, or in the column's name. */
export function kilosIn(cells: readonly string[], column: number, name = '') {
  const cell = cells[column] ?? '';
  const alone = cells.find((other) => /^(kg|lbs?)$/i.test(other)) ?? '';
  const unit = [cell, alone, name].find((text) => /kg/i.test(text) || isPounds(text)) ?? '';
  return isPounds(unit) ? Math.round(numberIn(cell) * POUND * 10) / 10 : numberIn(cell);
}

/** Weigh heads write the time behind the day and some the year first; spreadsheets write 05-Mar-24. */
export function dayIn(cell = '') {
  const [, day, name = '', year] = /^(\d\d?)[-/\s]([a-z]{3})[a-z]*[-/\s](\d+)/i.exec(cell) ?? [];
  const month = SHORT_MONTHS.findIndex((short) => short.toLowerCase() === name.toLowerCase()) + 1;
  if (month) return toIsoDay(`${day}/${month}/${year}`);
  return toIsoDay(cell.replace(/[\sT].*/, '').replace(/^(\d{4})[/.]?(\d\d)[/.]?(\d\d)$/, '$1-$2-$3'));
}

/** The day of 03/25/2026, as American weigh heads write it. */
export const americanDayIn = (cell = '') => dayIn(cell.replace(/^(\d\d?)([-/.])(\d\d?)(?=\2\d)/, '$3$2$1'));
