import { expect, test } from 'vitest';
import { dayWords, nextDay, periodWords } from './dateWords';

test.each([
  ['2025-01-01', '2025-03-31', 'January to March 2025'],
  ['2025-03-01', '2025-03-31', 'March 2025'],
  ['2024-11-01', '2025-01-31', 'November 2024 to January 2025'],
  ['2024-03-01', '2025-03-31', 'March 2024 to March 2025'],
  ['', '2025-03-31', '2025-03-31'],
])('%s to %s is %s', (start, end, words) => expect(periodWords(start, end)).toBe(words));

test('days are written without a leading zero, and counted on the calendar', () => {
  expect([dayWords('2025-04-05'), nextDay('2024-02-28'), nextDay('2025-12-31')]).toEqual([
    '5 Apr 2025',
    '2024-02-29',
    '2026-01-01',
  ]);
});
