import { expect, test } from 'vitest';
import { animal } from '@/dev/animals';
import {
  allGo,
  breedingRecords,
  cattleSummary,
  eweGroups,
  isGroupSaid,
  newBreeding,
  freeGroupName,
  scanOf,
  sheepSummary,
  someGo,
  speciesOf,
  staying,
  type BreedingAnswers,
  type BreedingStock,
} from './breedingForm';

const ewes = { key: 'flock:1', label: 'Breeding ewes', kind: 'sheep', count: 120 } as const;
const stock: BreedingStock = {
  cows: [animal({ id: 'a', tag: 'UK1' }), animal({ id: 'b', tag: 'UK2' })],
  ewes: [ewes],
  tupping: [],
  isDairy: false,
  has: { cattle: true, sheep: true },
};
const told = (more: Partial<BreedingAnswers>, start = {}) => ({ ...newBreeding(start, '2026-10-05'), ...more });

test('a cow’s record holds what was asked for its event, and nothing of a step that was left', () => {
  const served = told({ cows: new Set(['a', 'gone']), sire: 'LIM', sireName: ' Major ', weeks: '12' });
  expect(breedingRecords(served, stock)).toEqual([
    {
      species: 'cattle',
      kind: 'served',
      happenedOn: '2026-10-05',
      animalId: 'a',
      animalTag: 'UK1',
      method: 'ai',
      sire: 'LIM',
      note: 'Major',
    },
  ]);
  expect(Object.fromEntries(cattleSummary(served, stock))).toMatchObject({
    Cows: 'UK1',
    Sire: 'Limousin · Major',
    'Due about': '2027-07-15',
  });
  expect(breedingRecords({ ...served, sire: '' }, stock)[0]).toMatchObject({ sire: 'Major', note: null });
  const scanned = { ...served, cattleEvent: 'scan', weeks: '12,5' } as const;
  expect(breedingRecords(scanned, stock)[0]).toMatchObject({ kind: 'scan', result: 'in_calf', weeks: 12.5 });
  expect(breedingRecords(scanned, stock)[0]).not.toHaveProperty('sire');
  expect(breedingRecords({ ...scanned, result: 'empty' }, stock)[0]).toMatchObject({ weeks: null });
});

test('some of the ewes go under the next free name, all under their own', () => {
  const picked = told({ from: ewes.label, group: ewes.label, head: '120' });
  expect(staying(picked, stock)).toBe(0);
  const some = { ...picked, ...someGo(ewes, picked, { ...stock, tupping: [{ group: 'group a' }] as never }) };
  expect([some.group, some.head, isGroupSaid(some, stock)]).toEqual(['Group B', '', false]);
  const going = { ...some, head: '30' };
  expect([staying(going, stock), isGroupSaid(going, stock)]).toEqual([90, true]);
  expect(isGroupSaid({ ...going, head: '121' }, stock)).toBe(false);
  expect(sheepSummary({ ...going, species: 'sheep' }, stock)[0]).toEqual(['Ewes', 'Group B · 30 of the breeding ewes']);
  expect(breedingRecords({ ...going, species: 'sheep' }, stock)).toMatchObject([
    { kind: 'tup_in', groupKey: 'Group B', sire: null, counts: '{"head":30,"from":"Breeding ewes"}' },
  ]);
  expect(allGo(ewes, going)).toEqual({ head: '120', group: 'Breeding ewes' });
  expect(allGo(ewes, { ...going, group: 'Top field' }).group).toBe('Top field');
  expect(freeGroupName([...'ABCDEFGHIJ'].map((letter) => ({ group: `Group ${letter}` })))).toBe('Group');
});

test.each([
  [{}, false],
  [{ twins: '3.5' }, false],
  [{ empty: '0', twins: '40' }, true],
  [{ twins: '40', singles: 'x' }, false],
])('a flock scan of %j may be saved: %s', (counts, isSaid) => {
  expect(scanOf(told(counts)).isSaid).toBe(isSaid);
});

test('the address or else the farm’s stock says whether it is cattle or sheep', () => {
  const only = (has: BreedingStock['has']) => ({ ...stock, has });
  expect(speciesOf(told({}), only({ cattle: false, sheep: true }))).toBe('sheep');
  expect(speciesOf(told({}), stock)).toBe('cattle');
  expect(speciesOf(told({}, { species: 'cattle' }), only({ cattle: false, sheep: true }))).toBe('cattle');
  const labels = ['Lambs', 'Store lambs', 'Rams', 'Tups', 'Cull ewes', 'Hoggs', 'Sheep (no group)', 'Hoggs'];
  const groups = labels.map((label) => ({ ...ewes, label }));
  const offered = eweGroups(groups).map(({ label, count }) => `${label} ${count}`);
  expect(offered).toEqual(['Store lambs 120', 'Hoggs 240', 'Sheep (no group) 120']);
});
