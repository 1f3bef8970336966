import { expect, test } from 'vitest';
import { fmtMoney } from '@/lib/base/format';
import { momentWords } from './gone';
import { dueWords, wholePounds } from './vatWords';

test.each([
  ['2026-03-31', 'Can be sent from 1 Apr 2026'],
  ['2026-04-01', 'Due 7 May 2026'],
  ['2026-05-07', 'Due 7 May 2026'],
  ['2026-05-08', 'Was due 7 May 2026'],
])('on %s the return to 31 March reads “%s”', (today, words) =>
  expect(dueWords({ end: '2026-03-31', due: '2026-05-07' }, today)).toBe(words),
);

test('whole pounds are cut, and pence rounded', () => {
  expect([12_345.67, -12.9, -0.5].map(wholePounds)).toEqual(['£12,345', '£-12', '£0']);
  expect(fmtMoney(469.136)).toBe('£469.14');
});

test('a moment is written in full', () => {
  expect(momentWords(new Date(2026, 4, 7, 14, 3).toISOString())).toBe('7 May 2026 at 14:03');
  expect(momentWords('just now')).toBe('just now');
});
