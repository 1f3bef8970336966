import { expect, test } from 'vitest';
import { fmtDlwg, weighingsOf } from './weighings';

const weighed = (happenedAt: string, details: string) => ({ happenedAt, details });

test('gains from one weighing to the next', () => {
  const weighings = weighingsOf([
    weighed('2025-03-11', 'Weighed — 412.5kg'),
    weighed('2025-03-01', 'Weighed — 400kg'),
    weighed('2025-03-11', 'again: 412 KG'),
    weighed('2025-03-12', 'Weighed — 412.04kg'),
    weighed('2025-03-13', 'Weighed — 0kg'),
    weighed('2025-03-14', 'would not stand'),
  ]);
  expect(weighings).toEqual([
    { date: '2025-03-01', kg: 400, days: null, gain: null, dlwg: null },
    { date: '2025-03-11', kg: 412.5, days: 10, gain: 12.5, dlwg: 1.25 },
    { date: '2025-03-11', kg: 412, days: 0, gain: -0.5, dlwg: null },
    { date: '2025-03-12', kg: 412.04, days: 1, gain: 0, dlwg: 0 },
  ]);
});

test('a gain in words', () => {
  expect([fmtDlwg(null), fmtDlwg(1.25), fmtDlwg(-0.2), fmtDlwg(-0.004)]).toEqual([
    '—',
    '1.25 kg/day',
    '-0.20 kg/day',
    '0.00 kg/day',
  ]);
});
