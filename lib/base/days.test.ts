import { expect, test } from 'vitest';
import { addDays, addMonths, daysBetween, isDay } from './days';

test.each([
  ['2024-02-29', true],
  ['2025-02-29', false],
  ['2000-02-29', true],
  ['1900-02-29', false],
  ['2025-04-31', false],
  ['2025-12-31', true],
  ['2025-13-01', false],
  ['2025-00-10', false],
  ['2025-01-00', false],
  ['2025-1-5', false],
  ['', false],
  [null, false],
])('%s is a day: %s', (text, expected) => expect(isDay(text)).toBe(expected));

test('days and months are counted on the calendar, over clock changes and short months', () => {
  expect(addDays('2025-03-28', 3)).toBe('2025-03-31');
  expect(addDays('2025-03-01', -1)).toBe('2025-02-28');
  expect(addMonths('2025-01-31', 1)).toBe('2025-03-03');
  expect(addMonths('2024-11-30', 3)).toBe('2025-03-02');
  expect(daysBetween('2025-10-25', '2025-10-27')).toBe(2);
  expect(daysBetween('2025-10-27', '2025-10-25')).toBe(-2);
});
