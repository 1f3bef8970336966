import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { addShift, listShifts } from '@/lib/store/staff/shifts';
import { hasDay, hasHours, named, readRecentWorkers, saveShift, summaryOf, type ShiftAnswers } from './shiftForm';

freshFarm();

const typed = (more: Partial<ShiftAnswers> = {}): ShiftAnswers => ({
  ...{ worker: ' Ann ', hours: '7,5', rate: '', workedOn: '2026-09-15' },
  ...more,
});

test('the eight who worked last come with the rate of their latest day', async () => {
  for (let day = 1; day <= 9; day++)
    await addShift({ worker: `W${day}`, workedOn: `2026-09-0${day}`, hours: 8, rate: day });
  await addShift({ worker: 'W9', workedOn: '2026-09-10', hours: 8 });
  const recent = await readRecentWorkers();
  expect(recent.map(({ worker }) => worker)).toEqual(['W9', 'W8', 'W7', 'W6', 'W5', 'W4', 'W3', 'W2']);
  expect(recent.slice(0, 2).map(({ rate }) => rate)).toEqual([null, 8]);
});

test.each([
  ['a chip brings its rate', '', '', 'Ann', '14.5'],
  ['a typed rate stays', '', '12', 'Ann', '12'],
  ['the rate of one worker is not that of the next', 'Ann', '14.5', 'Bob', '12'],
  ['nor of one without a rate', 'Ann', '14.5', 'Cat', ''],
])('%s', (_, was, rate, next, expected) => {
  const recent = [
    { worker: 'Ann', rate: 14.5 },
    { worker: 'Bob', rate: 12 },
    { worker: 'Cat', rate: null },
  ];
  const before = typed({ worker: was, rate });
  expect({ ...before, ...named(next, before, recent, true) }).toMatchObject({ worker: next, rate: expected });
});

test.each([
  [{}, ['Ann', '7,5', 'Not said', false]],
  [{ rate: '0' }, ['Ann', '7,5', '£0.00 an hour', '£0.00']],
  [{ hours: '0.25', rate: '£16,06' }, ['Ann', '0.25', '£16.06 an hour', '£4.02']],
])('before it is saved it is shown, %#', (more, shown) => {
  expect(summaryOf(typed(more)).map(([, value]) => value)).toEqual([...shown, '2026-09-15']);
});

test('hours are saved as numbers, and need a real day', async () => {
  expect([typed(), typed({ hours: '0' }), typed({ hours: '' })].map(hasHours)).toEqual([true, false, false]);
  expect([typed(), typed({ workedOn: '2026-02-31' }), typed({ workedOn: 'soon' })].map(hasDay)).toEqual([
    ...[true, false, false],
  ]);
  await wholeOrNot(() => saveShift(typed()));
  await saveShift(typed({ worker: 'Bob', rate: '0', workedOn: '2026-09-14' }));
  expect(await listShifts()).toMatchObject([
    { worker: 'Ann', workedOn: '2026-09-15', hours: 7.5, rate: null, approved: 1, note: null },
    { worker: 'Bob', rate: 0 },
  ]);
});
