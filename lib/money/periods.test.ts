import { expect, test } from 'vitest';
import { farmYears, periods, YEAR_END_CHOICES } from './periods';

const at = (day: string) => new Date(`${day}T12:00:00Z`);
const shown = (list: ReturnType<typeof periods>) => list.map(({ label, from, to }) => `${label}: ${from} ${to}`);

test('the tax year turns between 5 and 6 April', () => {
  expect(periods(at('2026-04-05'))).toEqual([
    { key: 'thisTaxYear', label: 'This tax year (25/26)', from: '2025-04-06', to: '2026-04-05' },
    { key: 'lastTaxYear', label: 'Last tax year (24/25)', from: '2024-04-06', to: '2025-04-05' },
    { key: 'twelve', label: 'Last 12 months', from: '2025-04-06', to: '2026-04-05' },
  ]);
  expect(shown(periods(at('2026-04-06')))).toEqual([
    'This tax year (26/27): 2026-04-06 2027-04-05',
    'Last tax year (25/26): 2025-04-06 2026-04-05',
    'Last 12 months: 2025-04-07 2026-04-06',
  ]);
});

test.each([
  ['2026-03-31', '03', ['2025-04-01 2026-03-31', '2024-04-01 2025-03-31'], '31 Mar 2026'],
  ['2026-04-01', '03', ['2026-04-01 2027-03-31', '2025-04-01 2026-03-31'], '31 Mar 2027'],
  ['2028-02-29', '02', ['2027-03-01 2028-02-29', '2026-03-01 2027-02-28'], '29 Feb 2028'],
  ['2028-03-01', '02', ['2028-03-01 2029-02-28', '2027-03-01 2028-02-29'], '28 Feb 2029'],
  ['2026-12-31', '12', ['2026-01-01 2026-12-31', '2025-01-01 2025-12-31'], '31 Dec 2026'],
])('on %s with a year to the end of month %s', (day, yearEnd, [current, last], ends) => {
  const list = periods(at(day), yearEnd);
  expect(list.map(({ key }) => key)).toEqual(['thisFarmYear', 'lastFarmYear', 'thisTaxYear', 'lastTaxYear', 'twelve']);
  expect(shown(list)[0]).toBe(`This farm year (to ${ends}): ${current}`);
  expect(shown(list)[1]).toContain(`: ${last}`);
});

test('a day that is already the next year on the phone is still the last of the old one in the records', () => {
  const zone = process.env.TZ;
  process.env.TZ = 'Europe/Paris';
  expect(periods(new Date('2026-12-31T23:30:00Z'), '12')[0].to).toBe('2026-12-31');
  process.env.TZ = zone;
});

test('twelve months back from a leap day', () => expect(periods(at('2028-02-29')).at(-1)!.from).toBe('2027-03-02'));

test('earlier years follow on each other without a gap', () => {
  expect(farmYears(at('2026-05-01'), 'tax', 0)).toEqual(periods(at('2026-05-01')).slice(0, 1));
  expect(shown(farmYears(at('2026-05-01')))).toEqual([
    'This tax year (26/27): 2026-04-06 2027-04-05',
    'Tax year 25/26: 2025-04-06 2026-04-05',
    'Tax year 24/25: 2024-04-06 2025-04-05',
    'Tax year 23/24: 2023-04-06 2024-04-05',
  ]);
  const [, last, before] = farmYears(at('2028-02-01'), '02', 4);
  expect(last).toEqual({ key: 'y2027-02-28', label: 'Year to 28 Feb 2027', from: '2026-03-01', to: '2027-02-28' });
  expect(before!.to).toBe('2026-02-28');
});

test('year ends as they are chosen', () =>
  expect(YEAR_END_CHOICES.map(({ label }) => label).join(', ')).toBe(
    '5 April (tax year), 31 March, 30 June, 30 September, 31 December, 31 January, 28/29 February, 30 April, 31 May, 31 July, 31 August, 31 October, 30 November',
  ));
