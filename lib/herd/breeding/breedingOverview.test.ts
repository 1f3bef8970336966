/*
 * Runs made-up cow statuses through breedingLists and workLists for one fixed day and compares the
 * wording of the rows that come out. A tupping group goes straight to flockLines as a ready
 * summary. The fixed day is handed down at each step, so the counted days do not depend on when
 * the tests run.
 */
import { expect, test } from 'vitest';
import { animal } from '@/dev/animals';
import { breedingLists, cowStatus, type CowStatus } from '@/lib/store/herd/cowStatus';
import { flockLines, workLists } from './breedingOverview';

const TODAY = '2026-10-05';
const cow = (status: Partial<CowStatus>): CowStatus => ({ ...cowStatus(animal(), []), ...status });
/**
 * Joins list title, text and urgency into one string, with "!" at the end for an urgent row, so a
 * wrong list, a wrong word and a wrong urgency all fail the same comparison.
 */
const lines = (status: Partial<CowStatus>, dairy = false) =>
  workLists(breedingLists([cow(status)], dairy, TODAY), TODAY).flatMap(({ title, rows }) =>
    rows.map(({ text, urgent }) => `${title}: ${text}${urgent ? '!' : ''}`),
  );

// 20 Oct is 15 days ahead, one more than the 14 that make a row urgent, so it has no "!". Likewise
// 42 days since calving stays under the limit of 60, and 425 is over it. The last cow stands in
// two lists at once.
test.each<[Partial<CowStatus>, string[]]>([
  [{ state: 'in_calf', due: TODAY, dueSure: true }, ['Due to calve · 1: Due 5 Oct, today!']],
  [{ state: 'in_calf', due: '2026-10-04', dueSure: true }, ['Due to calve · 1: Due 4 Oct, 1 day over!']],
  [{ state: 'in_calf', due: '2026-10-02', dueSure: true }, ['Due to calve · 1: Due 2 Oct, 3 days over!']],
  [
    { state: 'served', servedOn: '2026-01-10', due: '2026-10-20', sire: 'LIM', method: 'ai' },
    ['Due to calve · 1: Due 20 Oct, in 15 days (from service) · Limousin, AI'],
  ],
  [
    { state: 'served', servedOn: '2026-08-31', due: '2027-06-10', sire: 'Major', method: 'bull' },
    ['Served, not scanned · 1: Served 31 Aug, 35 days ago · Major, bull'],
  ],
  [{ lastCalved: '2026-08-24' }, ['No heat or serve since calving · 1: Calved 24 Aug, 42 days ago']],
  [{ lastCalved: '2025-08-06' }, ['No heat or serve since calving · 1: Calved 6 Aug 2025, 425 days ago!']],
  [
    { lastCalved: '2026-09-01', lastHeat: '2026-09-20' },
    ['Seen bulling, not served · 1: Bulling 20 Sep · next heat about 11 Oct', 'Empty · 1: Bulling again 20 Sep'],
  ],
])('a cow with %j is listed', (status, expected) => {
  expect(lines(status)).toEqual(expected);
});

test('a dairy farm dries her off 60 days before', () => {
  const status = { state: 'in_calf', due: '2026-12-09' } as const;
  // 65 days before calving she is in no list at all unless the farm is a dairy one.
  expect(lines(status)).toEqual([]);
  expect(lines(status, true)).toEqual(['To dry off · 1: Due 9 Dec · dry off by 10 Oct!']);
});

test('a tupping group says where its ewes are from, and what they scanned', () => {
  // The numbers agree with each other: 2 + 10 + 18 is 30 ewes, 10 + 2 × 18 is 46 lambs, and 46 of
  // 30 is 153%. Triplets are 0 and so are left out of the expected line.
  const scan = { on: TODAY, empty: 2, singles: 10, twins: 18, triplets: 0, lambs: 46, percent: 153 };
  const flock = {
    group: 'Group A',
    head: 30,
    from: 'Breeding ewes',
    ramsIn: '2025-12-01',
    ramsOut: null,
    sire: 'Texel',
  };
  expect(flockLines({ ...flock, lambingFrom: '2026-09-25', lambingTo: '2026-10-29', scan }, TODAY)).toEqual({
    ewes: ' · 30 of the breeding ewes',
    rams: 'Rams in 1 Dec 2025, still in · Texel',
    lambing: 'Lambing 25 Sep to 29 Oct (if the rams come out after two cycles)',
    scan: 'Scanned 5 Oct: 46 lambs from 30 ewes (153%) · 10 singles, 18 twins, 2 empty',
  });
});
