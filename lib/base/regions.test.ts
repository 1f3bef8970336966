import { afterEach, expect, test, vi } from 'vitest';
import { onPackChange, pack, packFor, setPack, suggestRegion } from './regions';

afterEach(() => {
  setPack('GB-ENG');
  vi.restoreAllMocks();
});

test('a change of region is told once; Ireland and unknown regions run on the English rules', () => {
  const told = vi.fn();
  const stop = onPackChange(told);
  setPack('IE');
  setPack('');
  expect([pack().region, told.mock.calls.length]).toEqual(['GB-ENG', 0]);
  setPack('GB-SCT');
  setPack('GB-SCT');
  expect([pack().region, told.mock.calls.length]).toEqual(['GB-SCT', 1]);
  stop();
  setPack('GB-WLS');
  expect(told).toHaveBeenCalledTimes(1);
  expect(packFor('nowhere').region).toBe('GB-ENG');
});

test.each([
  ['GB-ENG', '12 / 345 / 6789', true],
  ['GB-ENG', '12/345/678', false],
  ['GB-NIR', '12 34 56', true],
  ['GB-NIR', '12/345/6789', false],
])('in %s the holding number %s looks right: %s', (region, number, right) => {
  expect(packFor(region).holding.looksRight(number)).toBe(right);
});

test.each([
  ['en-IE', 'IE'],
  ['ga-ie', 'IE'],
  ['en-GB', 'GB-ENG'],
  ['cy-GB', 'GB-ENG'],
  [undefined, 'GB-ENG'],
])('a phone set to %s suggests %s', (locale, region) => {
  vi.spyOn(Intl, 'DateTimeFormat').mockImplementation(function () {
    if (!locale) throw new Error('no locale');
    return { resolvedOptions: () => ({ locale }) } as Intl.DateTimeFormat;
  });
  expect(suggestRegion()).toBe(region);
});
