import { expect, test } from 'vitest';
import { vatTimes } from '@/lib/store/money/vatAndYearEnd';
import { vatPeriods } from './vatPeriods';

test('a farm that was linked in August sends its returns from April on', () => {
  const filed = [{ periodKey: '26A2', at: '2026-08-03T10:00:00.000Z' }];
  const periods = vatPeriods('2026-08-01', '2026-10-02', filed, vatTimes({ scheme: 'registered' }));
  expect(periods.map(({ start, end, due, status, received }) => [start, end, due, status, received])).toEqual([
    ['2026-07-01', '2026-09-30', '2026-11-07', 'O', undefined],
    ['2026-10-01', '2026-12-31', '2027-02-07', 'O', undefined],
    ['2026-04-01', '2026-06-30', '2026-08-07', 'F', '2026-08-03'],
    ['2026-01-01', '2026-03-31', '2026-05-07', 'F', '2026-05-02'],
    ['2025-10-01', '2025-12-31', '2026-02-07', 'F', '2026-02-02'],
  ]);
});

test('a farm that has left VAT sends what was due until then', () => {
  const filed = [{ periodKey: '26A2', at: '2026-08-03T10:00:00.000Z' }];
  const open = vatPeriods('2026-08-01', '2027-06-01', filed, [{ from: '', to: '2026-10-20' }]).filter(
    ({ status }) => status === 'O',
  );
  expect(open.map(({ start, end, due }) => [start, end, due])).toEqual([
    ['2026-07-01', '2026-09-30', '2026-11-07'],
    ['2026-10-01', '2026-10-20', '2026-11-27'],
  ]);
});
