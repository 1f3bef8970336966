import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { addShift, listShifts } from '@/lib/store/staff/shifts';
import { hasDay, hasHours, named, readLastRates, saveShift, summaryOf, withRate, type ShiftAnswers } from './shiftForm';

freshFarm();

const typed = (more: Partial<ShiftAnswers> = {}): ShiftAnswers => ({
  ...{ worker: ' Ann ', hours: '7,5', rate: '', workedOn: '2026-09-15' },
  ...more,
});

test('those who worked last come first, with the rate that they had last', async () => {
  await addShift({ worker: 'Ann', workedOn: '2026-09-01', hours: 8, rate: 14.5 });
  await addShift({ worker: 'Bob', workedOn: '2026-09-02', hours: 8, rate: 12 });
  await addShift({ worker: 'Cat', workedOn: '2026-09-02', hours: 8, rate: 12 });
  await addShift({ worker: 'Cat', workedOn: '2026-09-03', hours: 8 });
  await addShift({ worker: 'Dan', workedOn: '2026-09-04', hours: 8 });
  expect([...(await readLastRates())]).toEqual([
    ['Dan', null],
    ['Cat', 12],
    ['Bob', 12],
    ['Ann', 14.5],
  ]);
});

test.each([
  ['a known worker gets what they got last', undefined, 'Ann ', '14.5'],
  ['one who got nothing is no other', undefined, 'Cat', ''],
  ['nor is a new one', undefined, 'Dan', ''],
  ['a typed rate stays', '12', 'Ann', '12'],
  ['an emptied box is filled for the next one', ' ', 'Ann', '14.5'],
])('%s', (_, rate, next, expected) => {
  const rates = new Map([
    ['Ann', 14.5],
    ['Cat', null],
  ]);
  const before = { ...typed({ worker: 'Bob' }), rate };
  expect(withRate({ ...before, ...named(next, before) }, rates)).toMatchObject({ worker: next, rate: expected });
});

test('a rate that was taken out stays out', () => {
  expect(withRate(typed({ rate: '' }), new Map([['Ann', 14.5]])).rate).toBe('');
});

test.each([
  [{}, ['Ann', '7.5', 'Not said', false]],
  [{ hours: '7:30' }, ['Ann', '7', 'Not said', false]],
  [{ rate: '0' }, ['Ann', '7.5', '£0.00 an hour', '£0.00']],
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
