import { expect, test } from 'vitest';
import { farmYears } from '@/lib/money/periods';
import { costingPeriods, periodOf } from './periods';

const periodsOn = (day: string) =>
  costingPeriods(farmYears(new Date(`${day}T12:00:00Z`)), day).map(({ label, from, to }) => [label, from, to]);

test('full months, this accounting year and the last one', () => {
  expect(periodsOn('2026-12-17')).toEqual([
    ['November', '2026-11-01', '2026-11-30'],
    ['Last 3 months', '2026-09-01', '2026-11-30'],
    ['Last 12 months', '2025-12-01', '2026-11-30'],
    ['This tax year (26/27)', '2026-04-06', '2027-04-05'],
    ['Tax year 25/26', '2025-04-06', '2026-04-05'],
  ]);
  expect(periodsOn('2027-01-05')[0]).toEqual(['December', '2026-12-01', '2026-12-31']);
  expect(periodsOn('2024-03-31')[0]).toEqual(['February', '2024-02-01', '2024-02-29']);
});

test('a period that is gone gives way to the last twelve months', () => {
  const periods = costingPeriods(farmYears());
  expect(periodOf(periods, 'last3').label).toBe('Last 3 months');
  expect(periodOf(periods, 'y1999-04-05').label).toBe('Last 12 months');
});
