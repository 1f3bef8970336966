import { expect, test } from 'vitest';
import type { BuildingType } from '@/lib/store/land/buildings';
import type { FieldRecord } from '@/lib/store/land/fields';
import type { GrazingStay } from '@/lib/store/land/whereStock';
import { housedIn, slurryPerMonth, slurryRoom } from './housing';

const row = (id: string, buildingType: BuildingType | null, capacity: number | null = null, fillPct?: number) =>
  ({ id, buildingType, capacity, fillPct: fillPct ?? null }) as FieldRecord;
const rows = [
  row('shed', 'cattle_shed'),
  row('yard', 'yard'),
  row('pens', 'pens'),
  row('clamp', 'clamp'),
  row('field', null),
];

/** Groups as "Breeding 100 in shed"; sheep are written "sheep:…". */
const stock = (...lines: string[]) => {
  const read = lines.map((line) => /^(sheep:)?(.+) (\d+) in (\w+)$/.exec(line)!);
  return {
    groups: read.map(([line, sheep, label]) => ({
      key: line,
      label: label!,
      kind: sheep ? ('sheep' as const) : ('cattle' as const),
      count: 200,
    })),
    stays: read.map(
      ([line, , , head, fieldId]) => ({ groupKey: line, headCount: Number(head), fieldId }) as GrazingStay,
    ),
  };
};

test.each<[string[], number, number]>([
  [['Breeding 100 in shed', 'Youngstock 50 in yard'], 122.5, 150],
  [['Finishers 40 in shed', 'Calf 20 in shed'], 35, 60],
  [['Cattle (no group) 10 in pens'], 8, 10],
  [['sheep:Breeding 10 in shed', 'Breeding 10 in field', 'Breeding 11 in clamp'], 0, 0],
])('%o make %d m³ a month', (lines, m3, head) => expect(slurryPerMonth(rows, stock(...lines))).toEqual({ m3, head }));

test('those who are in a building yet are housed there', () => {
  const { groups } = stock('Breeding 1 in shed', 'Calf 1 in shed');
  const stay = (group: number, fieldId: string, outOn: string | null, headCount: number) =>
    ({ groupKey: groups[group]!.key, fieldId, outOn, headCount }) as GrazingStay;
  const stays = [
    { ...stay(0, 'shed', null, 3), groupKey: 'sold since' },
    stay(1, 'shed', '2027-04-01', 5),
    stay(0, 'shed', null, 200),
    stay(0, 'yard', '2027-04-02', 4),
  ];
  expect(housedIn(rows[0]!, { groups, stays })).toEqual([{ group: groups[0], head: 200 }]);
  expect(housedIn(rows[1]!, { groups, stays })).toEqual([]);
});

test('stores have room by what they hold and how full they are', () => {
  const housed = stock('Breeding 100 in shed', 'Youngstock 50 in yard');
  const room = (...stores: FieldRecord[]) => slurryRoom([...rows, ...stores], housed);
  const { months, ...quarterFull } = room(row('a', 'slurry_store', 1000, 25));
  expect(quarterFull).toEqual({ stores: 1, capacity: 1000, free: 750, perMonth: 122.5 });
  expect(months).toBeCloseTo(6.12, 2);

  const odd = room(row('a', 'lagoon', 10, 130), row('b', 'lagoon', 10, -5), row('c', 'lagoon'), row('d', 'lagoon', 0));
  expect(odd).toMatchObject({ stores: 2, capacity: 20, free: 10 });
  expect(room()).toMatchObject({ stores: 0, free: 0, months: 0 });
  expect(slurryRoom([row('a', 'lagoon', 10)], housed)).toMatchObject({ free: 10, perMonth: 0, months: null });
});
