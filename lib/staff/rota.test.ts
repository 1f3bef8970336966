import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { addRota } from '@/lib/store/staff/rota';
import { addShift } from '@/lib/store/staff/shifts';
import { archiveWorker } from '@/lib/store/staff/workers';
import { monthAfter, readRota, rotaMessage, spokenDay, weeksOf } from './rota';

freshFarm();

test.each([
  ['2026-02', 6, 28, 5], // begins on a Sunday
  ['2027-02', 0, 28, 4], // begins on a Monday
  ['2028-02', 1, 29, 5],
  ['2026-08', 5, 31, 6],
])('%s begins after %i empty days and has %i, in %i weeks', (month, before, days, count) => {
  const weeks = weeksOf(month);
  const cells = weeks.flat();
  expect([weeks.length, cells.length, cells.indexOf(`${month}-01`)]).toEqual([count, count * 7, before]);
  expect(cells.filter(Boolean)).toHaveLength(days);
  expect(cells[before + days - 1]).toBe(`${month}-${days}`);
});

test.each([
  ['2026-12', 1, '2027-01'],
  ['2027-01', -1, '2026-12'],
  ['2026-12', -1, '2026-11'],
  ['2026-09', 1, '2026-10'],
])('%s and %i is %s', (month, months, next) => {
  expect(monthAfter(month, months)).toBe(next);
});

test('the rota says who is on, and whose hours are in', async () => {
  for (const [worker, onDate, job] of [
    ['Bob', '2026-09-14', ''],
    ['Ann', '2026-09-14', 'Silage'],
    ['Ann', '2026-09-07', ''],
    ['Ann', '2026-09-07', ''],
  ] as const)
    await addRota({ worker, onDate, job });
  await addShift({ worker: 'Ann', workedOn: '2026-09-07', hours: 4 });
  await addShift({ worker: 'Ann', workedOn: '2026-09-14', hours: 4 });
  await archiveWorker('Bob');
  const { entries, days, workers } = await readRota('2026-09');
  expect(workers).toEqual(['Ann']);
  expect(['2026-09-07', '2026-09-14', '2026-09-15'].map((day) => spokenDay(day, days.get(day)))).toEqual([
    'Mon 7 Sep 2026, 2 on, hours logged',
    'Mon 14 Sep 2026, 2 on, hours not in',
    'Tue 15 Sep 2026',
  ]);
  expect(rotaMessage(entries, '2026-09')).toBe('Rota — September 2026\n\nMon 7  Ann, Ann\nMon 14  Ann (Silage), Bob');
  expect(rotaMessage([], '2026-10')).toBe('Rota for October 2026 — nobody down yet.');
});
