import { beforeEach, expect, test, vi } from 'vitest';
import { forgetHostTime, hostDay, noteHostTime } from './hostClock';

beforeEach(() => {
  forgetHostTime();
  vi.useFakeTimers({ toFake: ['Date'] });
  return () => vi.useRealTimers();
});

const JUST_BEFORE_MIDNIGHT = 'Wed, 30 Jun 2027 23:59:30 GMT';

test.each([
  ['a moment later', '2027-06-30T23:59:30Z', JUST_BEFORE_MIDNIGHT, '2027-06-30T23:59:40Z', '2027-06-30'],
  ['after midnight', '2027-06-30T23:59:30Z', JUST_BEFORE_MIDNIGHT, '2027-07-01T00:00:10Z', '2027-07-01'],
  ['where a sync noted it', '2027-06-30T23:59:30Z', '2027-06-30T23:59:30.000Z', '2027-07-01T00:01Z', '2027-07-01'],
  ['on a phone a year ahead', '2028-06-30T10:00Z', '2027-06-30T10:00:00Z', '2028-07-01T09:00Z', '2027-07-01'],
  ['on one that slept since', '2027-06-30T10:00Z', '2027-06-30T10:00:00Z', '2027-07-02T06:00Z', null],
  ['on one whose clock was put back since', '2027-06-30T10:00Z', '2027-06-30T10:00:00Z', '2020-01-01', null],
  ['of a host that only counts', '2027-06-30T10:00Z', '12', '2027-06-30T10:00Z', null],
  ['of one whose time a browser hides', '2027-06-30T10:00Z', null, '2027-06-30T10:00Z', null],
])('the service host’s day, %s', (_, at, time, now, day) => {
  vi.setSystemTime(at);
  noteHostTime(time);
  vi.setSystemTime(now);
  expect(hostDay()).toBe(day);
});
