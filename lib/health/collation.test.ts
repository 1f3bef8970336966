import { expect, test } from 'vitest';
import { range } from './collation';

test.each([
  ['twelve', '2026-10-05', '2025-10-06', '2026-10-05', 'Last 12 months'],
  ['twelve', '2027-02-28', '2026-03-01', '2027-02-28', 'Last 12 months'],
  ['twelve', '2028-02-29', '2027-03-01', '2028-02-29', 'Last 12 months'],
  ['thisYear', '2026-10-05', '2026-01-01', '2026-10-05', 'This year'],
  ['lastYear', '2026-10-05', '2025-01-01', '2025-12-31', '2025'],
] as const)('%s on %s', (key, today, from, to, label) => expect(range(key, today)).toEqual({ key, from, to, label }));
