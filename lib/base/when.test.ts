import { afterEach, expect, test, vi } from 'vitest';
import { onWhen, overdueFor, pastDay, when } from './when';

afterEach(() => void vi.useRealTimers());

test.each([
  [-3, '2025-03-10', 'today'],
  [0, '2025-03-13', 'today'],
  [1, '2025-03-14', 'tomorrow'],
  [3, '2025-03-13', 'on Thursday'],
  [6, '2025-03-16T23:30:00Z', 'on Sunday'],
  [7, '2025-03-14', 'on 14 Mar'],
  [10, '2025-09-04', 'on 4 Sep'],
])('%s days left, to %s, is %s', (left, day, words) => {
  expect(onWhen(left, day)).toBe(words);
});

test('without a day it is counted from today, across the change of the clocks too', () => {
  vi.useFakeTimers({ now: new Date('2025-03-28T23:30:00Z') });
  expect([when(2), when(7)]).toEqual(['Sunday', '4 Apr']);
});

test('a day gone by has its year where that was another one', () => {
  vi.useFakeTimers({ now: new Date('2025-01-02T12:00:00Z') });
  expect([pastDay('2025-01-01'), pastDay('2024-12-30')]).toEqual(['1 Jan', '30 Dec 2024']);
});

test('overdue by one day, and by more', () => {
  expect([overdueFor(-1), overdueFor(-12)]).toEqual(['a day overdue', '12 days overdue']);
});
