import { expect, test } from 'vitest';
import { byMonth } from './byMonth';

test('files by month, the latest first, and what has no day of the calendar last', () => {
  const items = [
    ['2025-03-09', 0.1],
    ['end of month', 5],
    ['2026-01-31', null],
    ['2025-03-01T08:00:00Z', 0.2],
    ['2025-13-01', 1],
    ['', 2],
    [null, 3],
  ] as const;
  const groups = byMonth(
    items,
    ([day]) => day,
    ([, pounds]) => pounds,
  );
  expect(
    groups.map(({ key, label, list, total }) => [key, label, list.map((item) => items.indexOf(item)), total]),
  ).toEqual([
    ['2026-01', 'January 2026', [2], 0],
    ['2025-03', 'March 2025', [0, 3], 0.3],
    ['0000-00', 'No date', [1, 4, 5, 6], 11],
  ]);
});
