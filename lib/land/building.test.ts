import { expect, test } from 'vitest';
import type { BadgeContext } from '@/lib/store/land/fieldBadges';
import type { FieldRecord } from '@/lib/store/land/fields';
import type { GrazingStay } from '@/lib/store/land/whereStock';
import { contentsLine, readCapacity, slurryWords } from './building';

const row = (more: Partial<FieldRecord>) =>
  ({ id: 'it', buildingType: null, capacity: null, fillPct: null, ...more }) as FieldRecord;

/** So many breeding cows and calves in the shed; each cow makes 1 m³ of slurry a month. */
const housed = (cows = 0, calves = 0) => {
  const groups = [
    { key: 'cows', label: 'Breeding', kind: 'cattle' as const, count: 700 },
    { key: 'calves', label: 'Calf', kind: 'cattle' as const, count: 700 },
  ];
  const stays = [cows, calves].flatMap((headCount, i) =>
    headCount ? [{ groupKey: groups[i]!.key, fieldId: 'shed', headCount } as GrazingStay] : [],
  );
  return { groups, stays } as unknown as BadgeContext;
};
const shed = row({ id: 'shed', buildingType: 'cattle_shed' });

test.each<[Partial<FieldRecord>, BadgeContext, string | null]>([
  [{ ...shed, capacity: 50 }, housed(30, 12), '42 in now of 50: Breeding 30, Calf 12'],
  [shed, housed(30), '30 in now: Breeding 30'],
  [{ ...shed, buildingType: 'pens', capacity: 6 }, housed(12), '12 in now: Breeding 12'],
  [{ ...shed, capacity: 50 }, housed(), 'Empty'],
  [{ buildingType: 'clamp', capacity: 1200, fillPct: 33.4 }, housed(), 'Holds 1,200 tonnes · 33% full'],
  [{ buildingType: 'fuel', capacity: 0.5 }, housed(), 'Holds 0.5 litres'],
  [{ buildingType: 'clamp', fillPct: 50 }, housed(), null],
  // A capacity in the unit of what it was before says nothing of it now.
  [{ buildingType: 'workshop', capacity: 50 }, housed(), null],
])('%o holds', (building, context, line) => expect(contentsLine(row(building), context)).toBe(line));

const store = row({ buildingType: 'slurry_store', capacity: 2000, fillPct: 75 });

test.each<[string, Partial<FieldRecord>, number, string, string]>([
  ['three quarters full', {}, 200, 'About 2 months of room', 'In an NVZ you need room for at least 5 months'],
  ['empty', { fillPct: 0 }, 200, 'About 10 months of room', 'In an NVZ: room for 5 months'],
  ['with a month left', { fillPct: 50 }, 700, 'About 1 month of room', 'In an NVZ you need'],
  ['without a capacity', { capacity: null }, 200, 'About <1 months of room', 'In an NVZ you need'],
  ['just enough', { capacity: 1000, fillPct: 0 }, 200, 'About 5 months of room', 'In an NVZ: room'],
])('a store %s', (_, changed, cows, room, rule) => {
  const words = slurryWords({ ...store, ...changed }, [shed, store], housed(cows))!;
  expect(words.room).toBe(room);
  expect(words.rule.startsWith(rule)).toBe(true);
  expect(words.isShort).toBe(rule.includes('you need'));
});

test('the sums count all stores, and there are none with no cattle housed', () => {
  const other = row({ id: 'other', buildingType: 'lagoon', capacity: 1000 });
  expect(slurryWords(store, [shed, store, other], housed(200))?.sums).toBe(
    '1,500 m³ free across your slurry stores · cattle housed now make about 200 m³ a month.',
  );
  expect(slurryWords(store, [shed, store], housed())).toBeNull();
});

test.each([
  ['1,500', 1500],
  ['0.5', 0.5],
  ['1.', 1],
  ['0', null],
  ['-5', null],
  ['lots', null],
  ['', null],
])('a capacity typed as “%s” is %s', (typed, capacity) => expect(readCapacity(typed)).toBe(capacity));
