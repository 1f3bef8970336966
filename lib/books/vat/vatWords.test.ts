import { expect, test } from 'vitest';
import { fmtMoney } from '@/lib/base/format';
import { momentWords } from './gone';
import { dueWords, lateWords, wholePounds } from './vatWords';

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

test('a return that corrects more than £10,000 of VAT says that HMRC may want that reported', () => {
  const line = (date: string, vat: number) => ({
    kind: 'bill',
    id: `${date} ${vat}`,
    date,
    who: 'Teme Tractors',
    net: 0,
    vat,
  });
  const words = (sold: number, ...bought: number[]) =>
    lateWords(
      { sales: [line('2026-03-31', sold)], purchases: bought.map((vat) => line('2026-03-01', vat)) },
      '2026-04-01',
    );
  expect(words(10_000)).toBe('1 sale or purchase from before 1 Apr 2026 is in here too: put in or changed since.');
  expect(words(10_000, 5000, -5000.01)).toMatch(
    / That corrects £10,000\.01 of VAT\. It's over £10,000, so HMRC may want that reported separately\.$/,
  );
  const own = [line('2026-04-01', 12_000)];
  expect(lateWords({ sales: own, purchases: [] }, '2026-04-01')).toBe('');
});

test('a moment is written in full', () => {
  expect(momentWords(new Date(2026, 4, 7, 14, 3).toISOString())).toBe('7 May 2026 at 14:03');
  expect(momentWords('just now')).toBe('just now');
});
