import { expect, test, vi } from 'vitest';
import { born } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { addDays } from '@/lib/base/days';
import { setPack } from '@/lib/base/regions';
import { addTbTest, type TbResult } from '@/lib/store/health/tb';
import { recordTreatment } from '@/lib/store/health/treatments';
import { recordMovement, setAnimalGroup, setMaleType, type AnimalRecord } from '@/lib/store/herd/animals';
import type { NewBirth } from '@/lib/store/herd/births';
import { recordBreeding } from '@/lib/store/herd/breeding';
import { recordWeight } from '@/lib/store/herd/events';
import { setFlockGroup } from '@/lib/store/herd/flock';
import { ageChecks, healthCount } from './health';
import { healthList, healthTiles, tbSentence } from './healthLists';
import { ageInYears, dairyGroupOf, findInGroup, sheepGroups } from './herdGroups';
import { averageKg, readHerd } from './readHerd';

freshFarm();

const today = '2025-06-14';
vi.useFakeTimers({ now: Date.parse(`${today}T18:00Z`), toFake: ['Date'] });
const ago = (days: number) => addDays(today, -days);
const at = (day: string, time = '12:00') => Date.parse(`${day}T${time}Z`);

test('where an animal of the dairy herd stands', () => {
  const cow = { sex: 'female', femaleType: 'cow', maleType: null, groupName: null, dob: '2020-01-01' } as const;
  const heifer = { ...cow, femaleType: 'heifer' } as const;
  const now = at('2025-06-01', '23:00');
  const cases: [ReturnType<typeof dairyGroupOf>, ...Parameters<typeof dairyGroupOf>][] = [
    ['Heifers', { ...cow, groupName: 'Heifers' }, null, now, true],
    ['Not in a group', { ...cow, sex: null }, null, now],
    ['Dry cows', cow, '2025-05-01', now, true],
    ['Lactating cows', cow, addDays('2025-06-01', -304), now],
    ['Dry cows', cow, addDays('2025-06-01', -305), now],
    ['Lactating cows', cow, null, now],
    ['Heifer calves', { ...heifer, dob: addDays('2025-06-01', -364) }, null, now],
    ['Heifers', { ...heifer, dob: addDays('2025-06-01', -365) }, null, now],
    ['Heifers', { ...heifer, dob: null }, null, now],
  ];
  for (const [group, ...asked] of cases) expect([dairyGroupOf(...asked), asked]).toEqual([group, asked]);
});

test('ages as farmers tell them', () => {
  const age = (dob: string | null) => ageInYears(dob, new Date('2025-06-15T12:00:00Z'));
  expect([null, '2025-06-10', '2023-06-10', '2023-05-10', '2022-04-10'].map(age)).toEqual([
    null,
    '5 days',
    '2 years',
    '2 years 1 month',
    '3 years 2 months',
  ]);
});

test('sheep counted by head and sheep with tags share a group', () => {
  const ewe = (groupName: string | null) => ({ groupName }) as AnimalRecord;
  const flock = [
    { name: 'breeding ewes', headCount: 40 },
    { name: 'Lambs', headCount: 0 },
    { name: 'Tack sheep', headCount: 5 },
  ];
  const { total, groups, counted } = sheepGroups([ewe('Breeding ewes'), ewe(null), ewe(null)], flock);
  expect(groups).toEqual([
    { group: 'Breeding ewes', count: 41 },
    { group: 'Tack sheep', count: 5 },
    { group: 'Tagged', count: 2 },
  ]);
  expect([total, counted.get('Breeding ewes')]).toEqual([48, 40]);
});

test('the end of a tag finds its animal first', () => {
  const animals = ['UK 1 00112', 'UK 1 01200'].map((tag) => ({ tag, breed: 'Aberdeen Angus' }) as AnimalRecord);
  expect(findInGroup(animals, '0 12').map(({ tag }) => tag)).toEqual(['UK 1 01200']);
  expect(findInGroup(animals, '00').map(({ tag }) => tag)).toEqual(['UK 1 01200', 'UK 1 00112']);
  expect(findInGroup(animals, 'aberdeen angus')).toHaveLength(2);
  expect(findInGroup(animals, 'lim')).toHaveLength(0);
});

const beef = (tag: string, dob: string, more: Partial<NewBirth> = {}) =>
  born(tag, { sex: 'male', breed: 'LIM', dob, ...more });

test('days left are whole days, at any hour', () => {
  const steer = { id: 's', tag: '1', sex: 'male', maleType: 'steer', dob: '2022-12-15' } as AnimalRecord;
  const bull = { ...steer, id: 'b', maleType: 'bull', dob: '2024-02-01' } as AnimalRecord;
  const rows = (day: string) =>
    ageChecks([steer, bull], day).map(({ animalId, months, daysLeft }) => [animalId, months, daysLeft]);
  expect(rows('2025-06-14')).toEqual([
    ['b', 16, -13],
    ['s', 30, 1],
  ]);
  expect(rows('2025-07-31')).toEqual([
    ['b', 16, -60],
    ['s', 30, -46],
  ]);
  expect(rows('2025-08-01')).toEqual([['s', 30, -47]]);
  expect(ageChecks([{ ...steer, groupName: 'Breeding' }], '2025-06-14')).toEqual([]);
});

test('the beef herd: groups, weight and what needs the farmer', async () => {
  const bull = await beef('UK1', '2024-02-15');
  await setMaleType(bull.id, 'bull');
  await setAnimalGroup(bull.id, 'Tups');
  const calf = await beef('', ago(50), { damTag: 'UK9' });
  await setAnimalGroup(calf.id, 'Calf');
  const sold = await beef('UK3', ago(300));
  await recordMovement({ animalId: sold.id, direction: 'off', place: 'Ludlow Market', date: today });
  await beef('UK4', ago(900), { breed: 'HOL', sex: 'female' });
  for (const [animal, kg] of [
    [bull, 500],
    [bull, 520],
    [calf, 81],
    [sold, 900],
  ] as const)
    await recordWeight({ animalId: animal.id, kg, date: kg === 500 ? ago(9) : today });

  const view = await readHerd('beef');
  expect(view.total).toBe(2);
  expect(view.groups.filter(({ count }) => count)).toEqual([
    { group: 'Calf', label: 'Calves', count: 1 },
    { group: 'Not in a group', label: 'Not in a group', count: 1 },
  ]);
  expect(await averageKg('beef')).toBe(301);
  const { health } = view;
  expect(healthList('thirty', 'beef', health).rows).toMatchObject([
    { tag: 'UK1', text: '16 months · tomorrow', urgent: true },
  ]);
  expect(healthList('finishing', 'beef', health).rows).toMatchObject([
    { tag: 'UK1', text: 'Finishers · tomorrow' },
    { tag: 'Untagged calf — dam UK9', text: 'Youngstock · Friday' },
  ]);
  expect(healthTiles('beef', health).map(({ value }) => value)).toEqual(['3 can’t move', '0', '1', '2']);
  expect(healthCount('beef', health)).toBe(2); // the bull is near his age, and moves up

  setPack('GB-SCT');
  const inScotland = async () => healthTiles('beef', (await readHerd('beef')).health).map(({ key }) => key);
  expect(await inScotland()).toEqual(['withdrawal', 'thirty', 'finishing']);
  await addTbTest({ testedOn: today, kind: 'herd', result: 'reactors' });
  expect((await inScotland())[0]).toBe('tb'); // a clear test of the herd can then be recorded there
  setPack('GB-ENG');
});

test('the dairy herd: calvings and dryings-off make its groups; a cow under three medicines counts once', async () => {
  const cow = (tag: string) => born(tag, { dob: ago(1500), breed: 'HOL', sex: 'female' });
  const [milked, dry] = [await cow('UK 1'), await cow('UK 2')];
  for (const dam of ['UK1', 'UK2']) await beef('', ago(100), { damTag: dam });
  await setAnimalGroup(milked.id, null);
  await recordBreeding([
    { species: 'cattle', kind: 'dry_off', animalId: dry.id, animalTag: dry.tag, happenedOn: ago(5) },
  ]);
  await addTbTest({ testedOn: ago(50), kind: 'herd', result: 'clear' });
  const given = { animals: [{ id: milked.id, tag: milked.tag }], batch: 'B1', treatedAt: today };
  await recordTreatment({ ...given, product: 'Oxytetracycline', withdrawalDays: 0, withdrawalMilkDays: 1 });
  await recordTreatment({ ...given, product: 'Long', withdrawalDays: 9 });
  await recordTreatment({ ...given, product: 'Short', withdrawalDays: 2 });
  const { groups, health } = await readHerd('dairy');
  expect(healthTiles('dairy', health)).toMatchObject([
    { key: 'milk', value: '1', urgent: true },
    { key: 'withdrawal', value: '1' },
  ]);
  expect(healthList('withdrawal', 'dairy', health).rows).toMatchObject([{ text: 'Long · clear 24 Jun' }]);
  expect(groups.map(({ count }) => count)).toEqual([1, 1, 0, 0]);
  expect(healthList('milk', 'dairy', health).rows).toMatchObject([{ text: 'Oxytetracycline · back in tomorrow' }]);
  expect(healthList('tb', 'dairy', health).rows).toHaveLength(4);
  expect(healthCount('dairy', health)).toBe(1);
});

test('the flock: a dose given to a counted group opens no animal', async () => {
  await setFlockGroup('Lambs', 70);
  const given = { animals: [], species: 'sheep', batch: 'B1', treatedAt: today } as const;
  for (const [count, withdrawalDays, product] of [
    [40, 1, 'Levamisole'],
    [30, 2, 'Levamisole'],
    [70, 3, 'Pour-on'],
  ] as const)
    await recordTreatment({ ...given, product, flockDose: { group: 'Lambs', count }, withdrawalDays });
  const { total, health } = await readHerd('sheep');
  expect(healthList('withdrawal', 'sheep', health).rows).toMatchObject([
    { animalId: null, tag: '40 sheep', text: 'Levamisole · until tomorrow' },
    { animalId: null, tag: '30 sheep', text: 'Levamisole · until Monday' },
    { animalId: null, tag: '70 sheep', text: 'Pour-on · clear Wednesday' },
  ]);
  expect([total, health.tb, healthCount('sheep', health)]).toEqual([70, null, 70]);
  expect(healthTiles('sheep', health)).toMatchObject([{ key: 'withdrawal', value: '70' }]);
});

test('how the herd stands with its tests, in a sentence', () => {
  const last = { testedOn: '2025-03-05' } as Parameters<typeof tbSentence>[0]['last'];
  const say = (covered: number, uncovered: number, test: typeof last = null) =>
    tbSentence({ covered, uncovered, last: test, held: 0, heldBy: null });
  expect([say(0, 0), say(9, 0), say(0, 9), say(5, 4)]).toEqual([
    'No cattle over six weeks old, so nothing needs a test yet.',
    'All 9 over six weeks have a clear test inside 60 days and can move off.',
    'None of the 9 over six weeks has a clear test inside 60 days, so none can move off the holding.',
    "5 can move off. 4 can't — no clear test inside 60 days.",
  ]);
  expect(say(9, 0, last)).toMatch(/ Last test 5 Mar\.$/);
  const held = (result: TbResult, covered: number, uncovered: number, ...named: string[]) =>
    tbSentence({ covered, uncovered, last, held: 3, heldBy: { ...last!, result, named: new Set(named) } });
  expect([
    held('reactors', 0, 3, 'a'),
    held('inconclusive', 0, 3),
    held('inconclusive', 0, 3, 'a'),
    held('inconclusive', 5, 7, 'a'),
  ]).toEqual([
    'Reactors in the TB test of 5 Mar: no cattle can move off without a licence from APHA, to slaughter either, until the whole herd tests clear.',
    'No cattle can move off until a test from 4 May on is clear: the TB test of 5 Mar was inconclusive.',
    "3 can't move off — their last TB test was inconclusive.",
    "5 can move off. 7 can't — their last TB test was inconclusive for 3, and 4 have no clear test inside 60 days.",
  ]);
});
